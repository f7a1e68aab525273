/*
 * Plays through account changes with the whole game and checks which player comes back each time.
 * A player is already logged in when a test begins. Each test links, leaves or deletes an account
 * through GameManager or QelHelper, calls Play to start the game again, and compares Player.UID
 * and the login type. Taps holds the answers to the Apple pages in advance, while dialogs of the
 * game are answered by pressing their buttons.
 */
using System.Globalization;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>Linking, switching and deleting accounts.</summary>
public sealed class JourneyTests : PlayedPhone
{
    [Fact]
    public void An_account_of_a_provider_leads_back_to_the_player_until_it_is_deleted()
    {
        // Remembered for the whole test: the UID is the only proof that later starts lead back to
        // the same player.
        var player = Player.UID;
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        Play();
        Assert.Equal((player, ELoginType.Google), (Player.UID, GameManager.Instance.LoginType.Value));

        LogOut();
        var guest = Player.UID;
        Assert.NotEqual(player, guest);
        // The first player already owns this Google account, so the game asks in a dialog before
        // it switches. The guest remains as long as there is no answer.
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        Play(); // restarts the game instead of answering the dialog
        Assert.Equal((guest, ELoginType.Guest), (Player.UID, GameManager.Instance.LoginType.Value));
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        // This time the dialog is answered, and the guest is given up for the first player.
        UiManager.Get<Canvas_SocialPopup>().btn_continue.button!.Press();
        Play();
        Assert.Equal((player, ELoginType.Google), (Player.UID, GameManager.Instance.LoginType.Value));

        Assert.True(Finish(QelHelper.FirebaseAuthLeave(0)));
        // After the deletion, a new guest is needed to try the same Google account once more.
        LogOut();
        var last = Player.UID;
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        Play();
        Assert.Equal(last, Player.UID); // the deleted player no longer belongs to the account
    }

    /// <summary>Korean players, for example, must be shown the drop rates of crates.</summary>
    [Theory]
    [InlineData("ko-KR", "kr", true)]
    [InlineData("ca-ES-valencia", "es", false)]
    [InlineData("es-419", "us", false)]
    [InlineData("en-150", "us", false)]
    public void The_country_in_which_a_player_registered_is_known_to_the_game(string system, string country, bool isKorean)
    {
        // The country is determined for a new player, so the present one has to log out first.
        Assert.True(Finish(GameManager.Instance.LogoutInternal()));
        DeviceProfile.Current = new Abroad(system);
        Play();
        // Put back before the assertion, because the profile is static and a failure would leave
        // it to other tests. The cases show that the country is the region of the culture, as ES
        // in ca-ES-valencia, and that a numeric region such as 419 falls back to "us".
        DeviceProfile.Current = new DeviceProfile();
        Assert.Equal((country, isKorean), (Player.GetNation_Tarn(), Player.IsRegNationKR));
    }

    [Fact]
    public void Who_finds_another_player_behind_the_account_can_stay_who_they_are()
    {
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        LogOut();
        var guest = Player.UID;
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        // The UID has changed without a new start, so the cancellation has something to undo.
        Assert.NotEqual(guest, Player.UID);
        Finish(GameManager.Instance.CancelFederationLink());
        Play();
        Assert.Equal((guest, ELoginType.Guest), (Player.UID, GameManager.Instance.LoginType.Value));
    }

    [Fact]
    public void Who_shies_away_from_the_last_question_keeps_the_account_and_hears_nothing()
    {
        Taps.Enqueue("Oskar");
        Finish(GameManager.Instance.LinkFederation(ELoginType.Apple));
        Play();
        var player = Player.UID;
        var usual = Player.DefaultErrorHandler;
        // Makes any error reported to the player fail the test; a cancellation must stay silent.
        Player.SetDefaultErrorHandler(static error => throw new InvalidOperationException($"He reads {error}."));
        // Queued before the deletion starts, because its last page reads this answer.
        Taps.Enqueue("Cancel");
        // Not awaited yet: the deletion can't finish before the button of its dialog is pressed
        // below.
        var deletion = GameManager.Instance.DeleteAccount();
        UiManager.Get<Canvas_SocialPopup>().btn_idDelete.button!.Press();
        Finish(deletion);
        Player.SetDefaultErrorHandler(usual);
        Play();
        Assert.Equal((player, ELoginType.Apple), (Player.UID, GameManager.Instance.LoginType.Value));
    }

    [Theory]
    [InlineData("preferences.json")]
    [InlineData("preferences.key")]
    [InlineData("keychain.json")]
    public void Who_loses_a_file_of_the_device_comes_back_without_a_question(string lost)
    {
        var player = Player.UID;
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        // Twice, since the data restored after the first loss has to be good enough to survive a
        // second one.
        for (var i = 0; i < 2; i++)
        {
            Play();
            // Everything that might still write is stopped or flushed first, otherwise the lost
            // file could reappear.
            Finish(LocalServices.StopAsync());
            Preferences.Flush();
            File.Delete(Storage.PathOf(lost));
            Play();
            Assert.Equal(player, Player.UID);
            // The account belongs to this very player, so linking it again must neither ask nor
            // change the UID.
            Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
            Assert.Equal((player, ELoginType.Google), (Player.UID, GameManager.Instance.LoginType.Value));
        }
    }

    private void LogOut()
    {
        // A mark left by the old player, checked after the new start to show that the next player
        // begins without it.
        AlertManager.SetCustomAlert("profile_31003", true);
        Assert.True(Finish(GameManager.Instance.LogoutInternal()));
        Play();
        Assert.False(AlertManager.GetCustomAlert("profile_31003")); // belonged to the previous player
    }

    private sealed class Abroad(string system) : DeviceProfile
    {
        public override CultureInfo Culture => new(system);
    }
}
