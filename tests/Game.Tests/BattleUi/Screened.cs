using Emberwatch.Engine;
using Emberwatch.Game.Tests.Battle;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.BattleUi;

/// <summary>Base class that runs a battle with its UI and simulates taps and key presses.</summary>
public abstract class Screened : IDisposable
{
    private readonly Field _field;

    protected Screened(int stage = 41001)
    {
        IngameUiController.Register();
        _field = new Field(stage: stage);
        // Enough health to survive all attacks during a test.
        Hero.MaxHp = Hero.Hp = 1_000_000;
    }

    protected Field Field => _field;

    protected HVT.Game Run => _field.Game;

    protected PC Hero => _field.Hero;

    protected static bool IsOpen<T>() where T : UiView => UiManager.Get<T>().IsActive;

    protected static void Press(params ReadOnlySpan<Key> keys)
    {
        foreach (var key in keys)
            Input.FeedKey(key, true);
        HeadlessHost.Frames(1);
        foreach (var key in keys)
            Input.FeedKey(key, false);
        HeadlessHost.Frames(1);
    }

    protected static void Tap(Component it) => Finger.Tap(it, 0);

    public virtual void Dispose()
    {
        Input.Release();
        HeadlessHost.Frames(1);
        Assert.Equal("", string.Join('\n', _field.Errors.Lines));
        WholeGame.TakeApart();
        _field.Dispose();
        GC.SuppressFinalize(this);
    }
}
