using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Base class that starts in the lobby and simulates taps.</summary>
public abstract class LobbyTestBase : PlayerTestBase
{
    /// <param name="level">The player's level. All content is unlocked at level 20.</param>
    protected LobbyTestBase(int level = 20)
    {
        OutgameManager.Register();
        Scenes.Register(nameof(ESceneName.Ingame), static () => { });
        Finish(GameManager.Instance.Initialize());
        Player.OutgamePlayer.LevelUp(level - 1);
        Player.PendingPopups.LastShownLevel = level; // the level-ups have already been shown
        Player.PendingPopups.UnlockedFeatures.Clear();
        Save.Common.Entity.showTutorial_equip = true;
        ClaimCalendarRewards();
        EnterLobby();
        Assert.True(UiManager.TopView is null, $"{UiManager.TopView?.Object} covers the lobby.");
    }

    protected static void EnterLobby()
    {
        Scenes.Load(nameof(ESceneName.Outgame));
        Assert.True(HeadlessHost.RunUntil(static () => UiManager.Get<Canvas_Bottom>().CurSlot is not null));
        HeadlessHost.RunFor(0.5f);
    }

    /// <summary>Taps the center of a component.</summary>
    /// <param name="wait">Seconds to run the game afterwards, so that windows finish opening or closing.</param>
    protected static void Tap(Component target, float wait = 0.3f) => TestInput.Tap(target, wait);

    /// <summary>The part of a button that is visible: its enabled or its disabled variant.</summary>
    protected static Component GetVisiblePart(ButtonBase button) =>
        !button.useDisableButton ? button : button.enableButton!.Object.Active ? button.enableButton : button.disableButton!;

    protected static bool IsOpen<T>() where T : UiView => UiManager.Get<T>().IsActive;

    protected static T GetOpenView<T>() where T : UiView
    {
        var view = UiManager.Get<T>();
        Assert.True(view.IsActive, $"{typeof(T).Name} is not open; the pointer is over {Canvas.HitTest(Input.PointerPosition)?.GetFullPath() ?? "nothing"}.");
        return view;
    }

    protected static T OpenView<T>(Action<T>? setUp = null) where T : UiView
    {
        var view = UiManager.Add<T>();
        setUp?.Invoke(view);
        HeadlessHost.RunFor(0.5f);
        return GetOpenView<T>();
    }

    protected static void SelectTab(Canvas_Bottom.EBottomTab tab) => Tap(UiManager.Get<Canvas_Bottom>().GetTab(tab).btn);

    protected static EquipmentCache AddGear(int key, int level = 1, int reinforce = 0)
    {
        var piece = Player.Equipment.CreateCache(new EquipmentData(key) { level = level, reinforce = reinforce });
        Player.Equipment.OnInventoryChanged();
        return piece;
    }

    public override void Dispose()
    {
        Input.Release();
        var errors = string.Join('\n', LogLines);
        UiManager.Clear();
        base.Dispose();
        Assert.Equal("", errors);
    }
}
