using Emberwatch.Engine;

namespace Emberwatch.Game.Tests;

/// <summary>An empty world with the game's own templates and texts.</summary>
public abstract class UiTestBase : IDisposable
{
    private readonly LogCatcher _log = new();

    protected UiTestBase()
    {
        if (!Assets.IsMounted)
            Assert.True(Assets.Mount());
        HeadlessHost.Begin();
        TemplateValues.Translate = LocalizationManager.GetLocalizedString;
        LocalizationManager.SetLanguage("en");
    }

    protected IReadOnlyList<string> Logged => _log.Lines;

    public virtual void Dispose()
    {
        UiManager.Clear();
        HeadlessHost.Begin();
        _log.Dispose();
        GC.SuppressFinalize(this);
    }
}
