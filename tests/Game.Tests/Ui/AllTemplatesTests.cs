using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Ui;

public sealed class AllTemplatesTests : UiTestBase
{
    [Theory]
    [InlineData("en")]
    [InlineData("ko")]
    public void Every_template_is_valid(string language)
    {
        LocalizationManager.SetLanguage(language);
        TemplateValues.HasText = LocalizationManager.controller.IsLocalizedStringExist;

        var faults = TemplateCheck.GetAllErrors();

        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }

    public override void Dispose()
    {
        TemplateValues.HasText = static _ => true;
        base.Dispose();
    }
}
