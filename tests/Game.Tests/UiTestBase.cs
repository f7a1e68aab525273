using Emberwatch.Engine;

namespace Emberwatch.Game.Tests;

/// <summary>An empty world with the game's own templates and texts.</summary>
public abstract class UiTestBase : IDisposable
{
    private readonly LogCatcher _log = new();

    protected UiTestBase()
    {
        Project.MountContent();
        HeadlessHost.Begin();
        Player.News.Locks.Clear(); // of somebody else's lobby
        TemplateValues.Translate = LocalizationManager.GetLocalizedString;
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
