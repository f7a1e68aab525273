/*
 * Checks the templates once per language, with translation keys looked up in the localization
 * manager.
 */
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
        TemplateValues.HasTranslation = LocalizationManager.controller.IsLocalizedStringExist;

        var errors = TemplateCheck.GetAllErrors();

        // Joins the errors, so a single failure lists them together.
        Assert.True(errors.Count == 0, string.Join('\n', errors));
    }

    public override void Dispose()
    {
        // The hook is static, so later tests get one that accepts any key.
        TemplateValues.HasTranslation = static _ => true;
        base.Dispose();
    }
}
