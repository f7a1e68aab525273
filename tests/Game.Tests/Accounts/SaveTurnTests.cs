/*
 * Follows a player's changes through SaveChanges to the stored documents and gems, with calls that
 * succeed, fail or overlap. Documents that have changed go out together in one Save call, and a
 * difference in gems follows as ChangeMoney, so a failure between the two has to be settled later.
 * Server.Fate chooses the outcome of a call by its name, Server.Delay makes calls take longer, and
 * Stored shows what has arrived. Further tests cover logins that fail, find damaged documents or
 * are overtaken by another login.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

public sealed class SaveTurnTests : Home
{
    private static Task<int> SaveNow() => Save.SaveChanges(false);

    [Fact]
    public void A_save_sends_what_has_changed_and_then_the_difference_in_gems()
    {
        Save.Stage.Entity.triedStage = 3;
        Finish(SaveNow()); // clears the Money_change record of the initial gems
        // The setup's own save must not appear in the calls that are compared at the end.
        Server.Calls.Clear();
        Assert.Equal(0, Finish(SaveNow()));
        Give(Gold, 5);
        // Gold is part of the Currency document and needs no ChangeMoney, unlike the gems below.
        Assert.Equal(1, Finish(SaveNow()));
        Player.Currency.TryConsume(Gem, 30);
        Finish(SaveNow());
        Give(Gem, 5);
        Save.Stage.Entity.triedStage = 7;
        Finish(SaveNow());
        // Two changed documents share one Save call. The gems are sent as differences, -30 and
        // then 5, and not as a balance.
        Assert.Equal(
            ["Save Currency", "Save Currency Money_change", "ChangeMoney -30", "Save Currency Stage Money_change", "ChangeMoney 5"], Server.Calls);
        Assert.Equal(Held(Gem), Stored.Gems);
    }

    [Fact]
    public void What_changes_while_a_save_is_under_way_belongs_to_the_next_and_gems_are_sent_once()
    {
        Server.Delay = 3;
        Player.Currency.TryConsume(Gem, 100);
        var first = SaveNow();
        // One frame less than the delay, so the changes below come after the first save has been
        // sent but before it is answered.
        HeadlessHost.Frames(2);
        Player.Currency.TryConsume(Gem, 10);
        Save.Stage.Entity.triedStage = 7;
        // Both are requested while the first is still running. The second waits its turn and takes
        // both documents, the third has nothing left and returns 0.
        var (second, third) = (SaveNow(), SaveNow());
        Finish(Task.WhenAll(first, second, third));

        Assert.Equal((1, 2, 0), (Finish(first), Finish(second), Finish(third)));
        // Two separate differences. If the second save didn't know what the first had sent, it
        // would send -110.
        Assert.Equal(["ChangeMoney -100", "ChangeMoney -10"], Server.Calls.Where(static it => it.StartsWith("Change")));
        Assert.Equal((Held(Gem), Save.Stage.ToJson()), (Stored.Gems, Stored.Documents["Stage"]));
    }

    /// <summary>
    /// Save comes first, and its failure holds back ChangeMoney. A failed ChangeMoney leads to
    /// LoadMoney in the same save, to learn the server's balance.
    /// </summary>
    [Theory]
    [InlineData("Save", Outcome.Refused, new[] { "Save Currency Money_change" })]
    [InlineData("Save", Outcome.AnswerLost, new[] { "Save Currency Money_change" })]
    [InlineData("ChangeMoney", Outcome.Refused, new[] { "Save Currency Money_change", "ChangeMoney -40", "LoadMoney" })]
    [InlineData("ChangeMoney", Outcome.AnswerLost, new[] { "Save Currency Money_change", "ChangeMoney -40", "LoadMoney" })]
    public void A_failed_save_is_made_up_for_by_the_next(string call, Outcome fate, string[] calls)
    {
        Player.Currency.TryConsume(Gem, 40);
        // Only the call under test fails, so a LoadMoney after a failed ChangeMoney is answered.
        Server.Fate = name => name == call ? fate : Outcome.Answered;
        Finish(SaveNow());
        Assert.Equal(calls, Server.Calls);

        Server.Fate = static _ => Outcome.Answered;
        Save.Stage.Entity.triedStage = 7;
        Finish(SaveNow());
        // Holds whether or not the server had carried out the failed call: the 40 gems are taken
        // once, and the Currency document arrives at the latest with this save.
        Assert.Equal((Held(Gem), Save.Currency.ToJson()), (Stored.Gems, Stored.Documents["Currency"]));
        Assert.False(Save.HasUnsaved);
    }

    /// <summary>
    /// A save stores spent gems as "Money_change", in case the ChangeMoney call that follows is lost. The next save clears it.
    /// </summary>
    [Fact]
    public void A_note_that_could_not_be_taken_back_costs_no_gems_later()
    {
        Player.Currency.TryConsume(Gem, 30);
        Finish(SaveNow());
        // Refuses the calls of the next save, which would have cleared the stored Money_change of
        // 30.
        Server.Fate = static _ => Outcome.Refused;
        Save.Stage.Entity.triedStage = 7;
        Finish(SaveNow());
        Server.Fate = static _ => Outcome.Answered;
        // Nothing new has changed, but the refused save is still open, so this one sends it and
        // clears the record.
        Finish(SaveNow());
        // Exactly the 30 that were spent, so the balance looks as if ChangeMoney had been lost. If
        // the record were still there, the login could wrongly take the gems again.
        var gems = Stored.Gems += 30; // bought on another device
        LogIn();
        Assert.Equal((gems, gems), (Stored.Gems, Held(Gem)));
    }

    [Fact]
    public void A_change_within_a_list_goes_unseen_until_something_else_changes()
    {
        // The list is changed in place, which the document doesn't notice: the save returns 0. The
        // property set below marks the document, and its full text then contains the 5.
        Save.Common.Entity.profiles.Add(5);
        Assert.Equal(0, Finish(SaveNow()));
        Save.Common.Entity.highest_equip_level = 3;
        Finish(SaveNow());
        Assert.Contains("\"profiles\":[5]", Stored.Documents["Common"]);
    }

    [Theory]
    [InlineData("Load")]
    [InlineData("LoadMoney")]
    [InlineData("ListGifts")]
    public void A_save_that_could_not_be_read_is_never_written_over(string call)
    {
        // Copies the dictionary, so that later writes to Stored don't change the texts to compare
        // with.
        var before = new Dictionary<string, string>(Stored.Documents);
        Server.Fate = name => name == call ? Outcome.Refused : Outcome.Answered;
        Assert.False(Finish(Player.LoadServerData()));
        Assert.True(GameManager.CriticalError);
        // The login has failed, so saving its incomplete data could replace good documents. The
        // save returns 0 instead.
        Assert.Equal(0, Finish(ServerManager.DbContext.SaveChanges(true)));

        // The player closes the error dialog. The game restarts while code of the previous login still tries to save.
        Server.Fate = static _ => Outcome.Answered;
        // Has to be read before the restart, which sets a new context. The old one then refuses to
        // save by throwing, so leftover code can't write over the new login's data.
        var old = ServerManager.DbContext;
        GameManager.DestroyInstance();
        Finish(GameManager.Instance.Initialize());
        Assert.ThrowsAny<OperationCanceledException>(() => Finish(old.SaveChanges(true)));
        Assert.Equal(before["Player"], Stored.Documents["Player"]);
    }

    [Fact]
    public void The_player_reads_once_why_a_save_can_not_be_read_and_comes_back_to_the_title()
    {
        var titles = 0;
        Scenes.Register(IntroSceneManager.SceneName, () => titles++);
        // Without the instance of the first login, Initialize runs from the beginning and meets
        // the refused Load.
        GameManager.DestroyInstance();
        Server.Fate = static call => call == "Load" ? Outcome.Refused : Outcome.Answered;
        Finish(GameManager.Instance.Initialize());
        HeadlessHost.Frames(5);
        // Single fails on a second window, so the error must be shown just once.
        var window = Assert.Single(UiManager.StaticRoot.popup.GetAllInChildren<Popup_Common>());
        Assert.Equal(LocalizationManager.GetLocalizedString("error_save"), window.textMessage.Value);
        Assert.Equal(0, titles);
        window.buttonOk.button!.Press();
        HeadlessHost.Frames(5);
        // Pressing OK has to close the window and also open the title, once.
        Assert.Empty(UiManager.StaticRoot.popup.GetAllInChildren<Popup_Common>());
        Assert.Equal(1, titles);
    }

    /// <summary>
    /// These texts are wrong in different ways: a key that occurs twice, the wrong kind of JSON
    /// value, null as document or entry, and a word where a number belongs. The stored text must
    /// stay as it is, so that nothing in it is lost.
    /// </summary>
    [Theory]
    [InlineData("Currency", "[{\"key\":100001},{\"key\":100001}]")]
    [InlineData("Common", "[]")]
    [InlineData("Common", "null")]
    [InlineData("Currency", "[null]")]
    [InlineData("Stage", "{\"triedStage\":{\"Value\":\"many\"}}")]
    public void A_damaged_document_ends_the_login(string name, string text)
    {
        Stored.Documents[name] = text;
        Assert.False(Finish(Player.LoadServerData()));
        Assert.Equal(text, Stored.Documents[name]);
    }

    [Fact]
    public void A_login_that_the_next_one_overtakes_changes_nothing()
    {
        // Gives the save a recognizable balance, which a mix-up with a new player's data would
        // change.
        Give(Gold, 77_000);
        Finish(Save.SaveChanges(false));
        var (gold, before) = (Held(Gold), Stored.Documents["Currency"]);
        Server.Delay = 5;
        // With 5 frames per call, steps of 4 frames let the second login begin at varying points
        // of the first, 20 times in all.
        for (var later = 0; later < 80; later += 4)
        {
            var first = Player.LoadServerData();
            HeadlessHost.Frames(later);
            var second = Player.LoadServerData();
            Assert.Equal((true, gold), (Finish(second), Held(Gold)));
            // The result isn't checked, because it may depend on how far the first login had come.
            // It only has to end and leave the document alone.
            Finish(first);
            HeadlessHost.Frames(20);
            Assert.Equal(before, Stored.Documents["Currency"]);
        }
    }

    [Fact]
    public void A_screen_that_stumbles_over_the_news_costs_the_player_nothing()
    {
        UiEventManager<UiEvent>.Instance.Register(this, UiEvent.UpdateCurrency, static _ => throw new InvalidOperationException("a screen"));
        // Already raises the event that the listener fails on, and gives the player enough gems
        // for the purchase.
        Give(Gem, 100);
        var (gems, energy) = (Held(Gem), Held(Energy));
        Assert.True(Finish(Player.Currency.SendRequest_BuyEnergy_Gem()));
        UiEventManager<UiEvent>.Instance.Unregister(this);
        // Compares only the direction of the change, so the test doesn't depend on the price or
        // the amount of energy.
        Assert.True(Held(Gem) < gems && Held(Energy) > energy);
    }
}
