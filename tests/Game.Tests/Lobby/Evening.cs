using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>A player who has come some way stands in the lobby, and the test is his finger.</summary>
public abstract class Evening : Home
{
    /// <param name="level">Everything is open at 20.</param>
    protected Evening(int level = 20)
    {
        LocalizationManager.SetLanguage("en"); // who presses every button also changes it
        OutgameManager.Register();
        Scenes.Register(nameof(ESceneName.Ingame), static () => { });
        Finish(GameManager.Instance.Initialize());
        Player.OutgamePlayer.LevelUp(level - 1);
        Player.Stage.HandleNormalGameEnd(41012, win: true, EBossType.FinalBoss);
        Give(Gold, 1_000_000);
        Give(Gem, 10_000);
        SignCalendars();
        EnterLobby();
    }

    protected static void EnterLobby()
    {
        Scenes.Load(nameof(ESceneName.Outgame));
        Assert.True(HeadlessHost.RunUntil(static () => UiManager.Get<Canvas_Bottom>().CurSlot is not null, atMost: 5));
        HeadlessHost.Run(1);
    }

    protected static void Tap(Component it, float rest = 0.4f)
    {
        Input.FeedPointer(it.Object.Get<UiRect>()!.WorldRect.Center, true);
        HeadlessHost.Frames(2);
        Input.FeedPointer(Input.Pointer, false);
        HeadlessHost.Frames(2);
        HeadlessHost.Run(rest);
    }

    protected static bool IsOpen<T>() where T : UiView => UiManager.Get<T>().IsActive;

    public override void Dispose()
    {
        Input.Release();
        UiManager.Clear();
        HeadlessHost.Frames(1);
        base.Dispose();
    }
}
