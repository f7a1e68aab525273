using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Presses everything that can be pressed. A button that neither shows, changes nor says anything is broken.</summary>
public sealed class EveryButtonTests : Evening
{
    private const float Patience = 0.5f; // seconds in which a button has to answer

    /// <summary>Buttons with nothing to do by intention: counters that only tell, what is chosen already.</summary>
    private static readonly string[] s_still = ["currency2/btn", "currency3/btn", "btnUsing", "btnLock"];

    /// <summary>How each screen opens.</summary>
    public static TheoryData<string, Action> Screens { get; } = new()
    {
        { "world map", static () => { } },
        { "menu", static () => UiManager.Get<Canvas_World>().objHamburger.Show() },
        { "chapters", static () => UiManager.Add<Canvas_ChapterList>().SetChapter(1) },
        { "guide", static () => UiManager.Add<Canvas_GameGuide>() },
        { "news", static () => UiManager.Add<Canvas_Noti>() },
        { "settings", static () => UiManager.Add<Canvas_Setting>() },
        { "languages", static () => UiManager.Add<Canvas_Language>() },
        { "faces", static () => UiManager.Add<Canvas_Profile>() },
        { "new name", static () => UiManager.Add<Canvas_ChangeNickName>() },
        { "trials", static () => UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.Challenge) },
        { "hunt", static () => UiManager.Add<Canvas_Challenge_BossRaid>() },
        { "league", static () => UiManager.Add<Canvas_Challenge_BossRaidRank>() },
        { "league prizes", static () => UiManager.Add<Canvas_Challenge_BossRaidRankRewards>() },
    };

    [Theory]
    [MemberData(nameof(Screens), DisableDiscoveryEnumeration = true)]
    public void Every_button_answers(string screen, Action open)
    {
        Open(open);
        var restless = Restless();
        var dead = new List<string>();
        var count = Buttons().Count;
        Assert.True(count > 0, $"The screen \"{screen}\" has no button.");
        for (var i = 0; i < count; i++)
        {
            Open(open);
            if (Buttons().ElementAtOrDefault(i) is { } button && !Answers(button, restless) && !IsStill(button))
                dead.Add(NameOf(button));
        }
        Assert.True(dead.Count == 0, "Nothing happens on " + string.Join(", ", dead));
        Assert.Empty(Logged);
    }

    private static void Open(Action open)
    {
        EnterLobby();
        open();
        HeadlessHost.Run(0.6f);
    }

    private bool Answers(Button button, HashSet<string> restless)
    {
        var (before, scene, said) = (new Glance(), Scenes.Current, Errors.Count);
        button.Press();
        HeadlessHost.Run(Patience);
        return Scenes.Current != scene || Errors.Count > said || new Glance().ChangedSince(before).Any(it => !restless.Contains(it.GetFullPath()));
    }

    /// <summary>What changes by itself, such as clocks, is nobody's answer.</summary>
    private static HashSet<string> Restless()
    {
        var before = new Glance();
        HeadlessHost.Run(1.2f);
        return [.. new Glance().ChangedSince(before).Select(static it => it.GetFullPath())];
    }

    /// <summary>All of the view on top that are in use and in nobody's shade.</summary>
    private static List<Button> Buttons()
    {
        var top = UiManager.LastView?.Object ?? UiManager.SceneRoot.Object;
        return top.GetAllInChildren<Button>().FindAll(static button => button.IsUsable && IsOnTop(button));
    }

    private static bool IsOnTop(Button button)
    {
        var place = button.Object.Get<UiRect>()!.WorldRect.Center;
        if (place.X < 0 || place.Y < 0 || place.X > Screen.Size.X || place.Y > Screen.Size.Y)
            return false;
        Input.FeedPointer(place, false);
        for (var hit = Canvas.HitTest(place); hit is not null; hit = hit.Parent)
            if (hit.Get<Button>() is { } found)
                return found == button;
        return false;
    }

    private static bool IsStill(Button button) =>
        button.Object.GetInParents<Bottom_Tab>() is { IsOn: true } || Array.Exists(s_still, NameOf(button).EndsWith);

    private static string NameOf(Button button) => button.Object.GetFullPath();
}
