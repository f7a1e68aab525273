using Emberwatch.Engine;

namespace Emberwatch.Game.Tests;

/// <summary>Base class of UI tests. Each test starts with an empty scene, and the game's real templates and texts.</summary>
public abstract class UiTestBase : IDisposable
{
    private readonly LogRecorder _log = new();

    protected UiTestBase()
    {
        GameContent.MountContent();
        HeadlessHost.Reset();
        Player.PendingPopups.UnlockedFeatures.Clear(); // left over from another test
        TemplateValues.Translate = LocalizationManager.GetLocalizedString;
    }

    protected IReadOnlyList<string> LogLines => _log.Lines;

    public virtual void Dispose()
    {
        UiManager.Clear();
        HeadlessHost.Reset();
        _log.Dispose();
        GC.SuppressFinalize(this);
    }
}
