/*
 * Tests how changes of a player reach the server and what is left when calls fail, overlap or
 * return damaged data. The tests change Save or a currency, call SaveChanges and compare
 * Server.Calls with the documents and gems in ServerData. Gems take a second step: a save first
 * sends the changed documents and then the difference in gems with ChangeMoney. ChooseOutcome and
 * LatencyFrames set how a call ends and how long it takes. The base class has logged in and
 * cleared Server.Calls, so the list starts empty.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

public sealed class SaveChangesTests : PlayerTestBase
{
    /// <summary>
    /// The result counts the saved documents without the Money_change note: after gems were spent,
    /// "Save Currency Money_change" returns 1.
    /// </summary>
    private static Task<int> SaveAsync() => Save.SaveChanges(false);

    [Fact]
    public void A_save_sends_the_changed_documents_and_then_the_gem_difference()
    {
        Save.Stage.Entity.triedStage = 3;
        Finish(SaveAsync()); // clears the note about the initial gems (Money_change)
        Server.Calls.Clear();
        // Nothing has changed since the last save, so no call is made. The expected list therefore
        // begins with the save of the gold.
        Assert.Equal(0, Finish(SaveAsync()));
        AddCurrency(Gold, 5);
        Assert.Equal(1, Finish(SaveAsync()));
        Player.Currency.TryConsume(Gem, 30);
        Finish(SaveAsync());
        AddCurrency(Gem, 5);
        Save.Stage.Entity.triedStage = 7;
        Finish(SaveAsync());
        Assert.Equal(
            ["Save Currency", "Save Currency Money_change", "ChangeMoney -30", "Save Currency Stage Money_change", "ChangeMoney 5"], Server.Calls);
        Assert.Equal(GetBalance(Gem), ServerData.Gems);
    }

    [Fact]
    public void Changes_during_a_save_go_into_the_next_one_and_gems_are_sent_once()
    {
        Server.LatencyFrames = 3;
        Player.Currency.TryConsume(Gem, 100);
        var first = SaveAsync();
        // A call takes 3 frames here, so the first save is still waiting for its answer when the
        // next changes are made.
        HeadlessHost.RunFrames(2);
        Player.Currency.TryConsume(Gem, 10);
        Save.Stage.Entity.triedStage = 7;
        var (second, third) = (SaveAsync(), SaveAsync());
        Finish(Task.WhenAll(first, second, third));

        // The second save takes Currency and Stage, which makes 2. The third finds nothing left to
        // send.
        Assert.Equal((1, 2, 0), (Finish(first), Finish(second), Finish(third)));
        Assert.Equal(["ChangeMoney -100", "ChangeMoney -10"], Server.Calls.Where(static it => it.StartsWith("Change")));
        Assert.Equal((GetBalance(Gem), Save.Stage.ToJson()), (ServerData.Gems, ServerData.Documents["Stage"]));
    }

    /// <summary>
    /// If Save fails, ChangeMoney isn't sent at all. If ChangeMoney fails, the save asks for the
    /// server's gems with LoadMoney, because the failure alone doesn't tell whether the change was
    /// applied.
    /// </summary>
    [Theory]
    [InlineData("Save", CallOutcome.RequestLost, new[] { "Save Currency Money_change" })]
    [InlineData("Save", CallOutcome.ResponseLost, new[] { "Save Currency Money_change" })]
    [InlineData("ChangeMoney", CallOutcome.RequestLost, new[] { "Save Currency Money_change", "ChangeMoney -40", "LoadMoney" })]
    [InlineData("ChangeMoney", CallOutcome.ResponseLost, new[] { "Save Currency Money_change", "ChangeMoney -40", "LoadMoney" })]
    public void A_failed_save_is_retried_by_the_next_save(string call, CallOutcome outcome, string[] expectedCalls)
    {
        Player.Currency.TryConsume(Gem, 40);
        Server.ChooseOutcome = name => name == call ? outcome : CallOutcome.Success;
        Finish(SaveAsync());
        Assert.Equal(expectedCalls, Server.Calls);

        Server.ChooseOutcome = static _ => CallOutcome.Success;
        Save.Stage.Entity.triedStage = 7;
        Finish(SaveAsync());
        // The 40 gems must be gone exactly once. Sending a change again that had already been
        // applied would leave the server 40 below the player's balance.
        Assert.Equal((GetBalance(Gem), Save.Currency.ToJson()), (ServerData.Gems, ServerData.Documents["Currency"]));
        Assert.False(Save.HasDirtyDocuments);
    }

    /// <summary>
    /// A save includes a note about spent gems (Money_change), in case the ChangeMoney call that follows is lost. The next save
    /// clears the note.
    /// </summary>
    [Fact]
    public void A_pending_gem_change_that_could_not_be_cleared_costs_no_gems_later()
    {
        Player.Currency.TryConsume(Gem, 30);
        Finish(SaveAsync());
        // Now the save that should clear the note about the 30 gems fails as well, so the note
        // stays on the server until the save after it.
        Server.ChooseOutcome = static _ => CallOutcome.RequestLost;
        Save.Stage.Entity.triedStage = 7;
        Finish(SaveAsync());
        Server.ChooseOutcome = static _ => CallOutcome.Success;
        Finish(SaveAsync());
        // The same amount as in the note: the server again holds what it held before the 30 were
        // spent, as if ChangeMoney had never arrived. A note left behind could make the login take
        // the 30 gems a second time.
        var gems = ServerData.Gems += 30; // bought on another device
        LogIn();
        Assert.Equal((gems, gems), (ServerData.Gems, GetBalance(Gem)));
    }

    [Fact]
    public void A_change_within_a_list_is_saved_only_together_with_another_change()
    {
        // Adding to the list doesn't mark the document as changed, so the save returns 0. Setting
        // a property does, and then the whole document is sent, including the list. Code that
        // changes such a list has to change something else in the document too.
        Save.Common.Entity.profiles.Add(5);
        Assert.Equal(0, Finish(SaveAsync()));
        Save.Common.Entity.highest_equip_level = 3;
        Finish(SaveAsync());
        Assert.Contains("\"profiles\":[5]", ServerData.Documents["Common"]);
    }

    [Theory]
    [InlineData("Load")]
    [InlineData("LoadMoney")]
    [InlineData("ListGifts")]
    public void A_save_that_could_not_be_loaded_is_never_overwritten(string call)
    {
        // A copy, because the server's dictionary itself can change during the test.
        var before = new Dictionary<string, string>(ServerData.Documents);
        Server.ChooseOutcome = name => name == call ? CallOutcome.RequestLost : CallOutcome.Success;
        Assert.False(Finish(Player.LoadServerData()));
        Assert.True(GameManager.CriticalError);
        // After a failed login the player in memory isn't the one on the server, so a save must
        // send nothing.
        Assert.Equal(0, Finish(ServerManager.DbContext.SaveChanges(true)));

        // The player closes the error dialog. The game restarts while code of the previous login still tries to save.
        Server.ChooseOutcome = static _ => CallOutcome.Success;
        // Keeps the context of the failed login, because the restart puts another one in its
        // place.
        var old = ServerManager.DbContext;
        GameManager.DestroyInstance();
        Finish(GameManager.Instance.Initialize());
        // ThrowsAny also accepts derived exceptions such as TaskCanceledException.
        Assert.ThrowsAny<OperationCanceledException>(() => Finish(old.SaveChanges(true)));
        Assert.Equal(before["Player"], ServerData.Documents["Player"]);
    }

    [Fact]
    public void When_a_save_cant_be_loaded_the_player_sees_one_error_and_returns_to_the_title()
    {
        var titleCount = 0;
        // Stands in for the title scene and counts how often it is opened.
        Scenes.Register(IntroSceneManager.SceneName, () => titleCount++);
        GameManager.DestroyInstance();
        Server.ChooseOutcome = static call => call == "Load" ? CallOutcome.RequestLost : CallOutcome.Success;
        Finish(GameManager.Instance.Initialize());
        HeadlessHost.RunFrames(5);
        var window = Assert.Single(UiManager.StaticRoot.popup.GetAllInChildren<Popup_Common>());
        Assert.Equal(LocalizationManager.GetLocalizedString("error_save"), window.textMessage.Value);
        // The title has to wait until the player has pressed OK.
        Assert.Equal(0, titleCount);
        window.buttonOk.button!.Press();
        HeadlessHost.RunFrames(5);
        Assert.Empty(UiManager.StaticRoot.popup.GetAllInChildren<Popup_Common>());
        Assert.Equal(1, titleCount);
    }

    /// <summary>
    /// The rows cover a duplicate key, a list in place of an object, a null document, a null entry
    /// and text in place of a number. The login has to fail rather than go on with defaults, which
    /// a later save would write over the document.
    /// </summary>
    [Theory]
    [InlineData("Currency", "[{\"key\":100001},{\"key\":100001}]")]
    [InlineData("Common", "[]")]
    [InlineData("Common", "null")]
    [InlineData("Currency", "[null]")]
    [InlineData("Stage", "{\"triedStage\":{\"Value\":\"many\"}}")]
    public void A_login_with_a_damaged_document_fails(string name, string text)
    {
        ServerData.Documents[name] = text;
        Assert.False(Finish(Player.LoadServerData()));
        Assert.Equal(text, ServerData.Documents[name]);
    }

    [Fact]
    public void A_login_overtaken_by_the_next_one_changes_nothing()
    {
        // An amount that a new player doesn't have, so that a login falling back to initial values
        // would be noticed.
        AddCurrency(Gold, 77_000);
        Finish(Save.SaveChanges(false));
        var (gold, before) = (GetBalance(Gold), ServerData.Documents["Currency"]);
        Server.LatencyFrames = 5;
        // Starts the second login 0, 4, 8 and up to 76 frames after the first, so that it
        // interrupts the first at different steps.
        for (var delayFrames = 0; delayFrames < 80; delayFrames += 4)
        {
            var first = Player.LoadServerData();
            HeadlessHost.RunFrames(delayFrames);
            var second = Player.LoadServerData();
            // The tuple is evaluated from left to right, so the balance is read after the second
            // login has finished.
            Assert.Equal((true, gold), (Finish(second), GetBalance(Gold)));
            Finish(first);
            // Leaves time for late calls of the first login, which could still write to the
            // server.
            HeadlessHost.RunFrames(20);
            Assert.Equal(before, ServerData.Documents["Currency"]);
        }
    }

    [Fact]
    public void An_exception_in_a_screen_doesnt_break_a_purchase()
    {
        UiEventManager<UiEvent>.Instance.Register(this, UiEvent.UpdateCurrency, static _ => throw new InvalidOperationException("a screen"));
        // Makes sure that the player can pay. The listener is already registered, so this change
        // of currency must survive its exception too.
        AddCurrency(Gem, 100);
        var (gems, energy) = (GetBalance(Gem), GetBalance(Energy));
        Assert.True(Finish(Player.Currency.SendRequest_BuyEnergy_Gem()));
        // The event manager is shared, so the listener would otherwise also throw in later tests.
        UiEventManager<UiEvent>.Instance.Unregister(this);
        Assert.True(GetBalance(Gem) < gems && GetBalance(Energy) > energy);
    }
}
