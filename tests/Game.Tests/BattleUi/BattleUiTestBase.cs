using Emberwatch.Engine;
using Emberwatch.Game.Tests.Battle;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.BattleUi;

/// <summary>Base class that runs a battle with its UI and simulates taps and key presses.</summary>
public abstract class BattleUiTestBase : IDisposable
{
    private readonly BattleFixture _battle;

    protected BattleUiTestBase(int stage = 41001)
    {
        IngameUiController.Register();
        _battle = new BattleFixture(stage: stage);
        // Enough health to survive all attacks during a test.
        Hero.MaxHp = Hero.Hp = 1_000_000;
    }

    protected BattleFixture Battle => _battle;

    protected HVT.Game Game => _battle.Game;

    protected PC Hero => _battle.Hero;

    protected static bool IsOpen<T>() where T : UiView => UiManager.Get<T>().IsActive;

    protected static void Press(params ReadOnlySpan<Key> keys)
    {
        foreach (var key in keys)
            Input.FeedKey(key, true);
        HeadlessHost.RunFrames(1);
        foreach (var key in keys)
            Input.FeedKey(key, false);
        HeadlessHost.RunFrames(1);
    }

    protected static void Tap(Component component) => TestInput.Tap(component, 0);

    public virtual void Dispose()
    {
        Input.Release();
        HeadlessHost.RunFrames(1);
        Assert.Equal("", string.Join('\n', _battle.Errors.Lines));
        _battle.Dispose();
        GC.SuppressFinalize(this);
    }
}
