using Emberwatch.Engine;

namespace Emberwatch.Game.Tests;

/// <summary>Base class that starts with an empty scene and the game's real templates and texts.</summary>
public abstract class UiTestBase : IDisposable
{
    private readonly LogCatcher _log = new();

    protected UiTestBase()
    {
        Project.MountContent();
        HeadlessHost.Begin();
        Player.News.Locks.Clear(); // left over from another test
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
