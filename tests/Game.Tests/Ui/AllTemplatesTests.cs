using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Ui;

public sealed class AllTemplatesTests : UiTestBase
{
    [Theory]
    [InlineData("en")]
    [InlineData("ko")]
    public void Every_template_is_whole(string language)
    {
        LocalizationManager.SetLanguage(language);
        TemplateValues.KnowsText = LocalizationManager.controller.IsLocalizedStringExist;

        var faults = TemplateCheck.All();

        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }

    public override void Dispose()
    {
        TemplateValues.KnowsText = static _ => true;
        base.Dispose();
    }
}
