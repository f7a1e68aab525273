/*
 * Runs the whole game against its services and checks which player is active after an account was
 * linked, left, deleted or partly forgotten by the device. The base class has already logged a
 * player in when a test begins. The tests then change the account through GameManager, restart the
 * game where the change needs it, and compare Player.UID and the login type. LogOut includes such
 * a restart, so the UID of the next guest can be read right after it.
 */
using System.Globalization;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>Linking, switching and deleting accounts.</summary>
public sealed class AccountSwitchTests : OnlineGameTestBase
{
    [Fact]
    public void A_linked_account_restores_its_player_until_it_is_deleted()
    {
        var player = Player.UID;
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        RestartGame();
        Assert.Equal((player, ELoginType.Google), (Player.UID, GameManager.Instance.LoginType.Value));

        LogOut();
        var guest = Player.UID;
        Assert.NotEqual(player, guest);
        // The Google account already belongs to the first player, so this opens a dialog. As long
        // as it isn't answered, the guest stays unlinked.
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        RestartGame(); // restarts the game instead of answering the dialog
        Assert.Equal((guest, ELoginType.Guest), (Player.UID, GameManager.Instance.LoginType.Value));
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        // Continuing in the dialog gives up the guest and switches to the player of the Google
        // account.
        UiManager.Get<Canvas_SocialPopup>().btn_continue.button!.Press();
        RestartGame();
        Assert.Equal((player, ELoginType.Google), (Player.UID, GameManager.Instance.LoginType.Value));

        Assert.True(Finish(QelHelper.FirebaseAuthLeave(0)));
        LogOut();
        var last = Player.UID;
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        RestartGame();
        Assert.Equal(last, Player.UID); // the deleted player no longer belongs to the account
    }

    /// <summary>Korean players, for example, must be shown the drop rates of loot boxes.</summary>
    [Theory]
    [InlineData("ko-KR", "kr", true)]
    [InlineData("ca-ES-valencia", "es", false)]
    [InlineData("es-419", "us", false)]
    [InlineData("en-150", "us", false)]
    public void The_country_of_a_new_player_comes_from_the_system_culture(string system, string country, bool isKorean)
    {
        // Without the logout, the restart would bring back the existing player instead of creating
        // one under the new culture.
        Assert.True(Finish(GameManager.Instance.LogoutInternal()));
        DeviceProfile.Current = new DeviceWithCulture(system);
        RestartGame();
        // The profile is static, so it is put back before the assertion, which could otherwise
        // leave it set for other tests. In the cases above, the numeric regions 419 and 150 name
        // no country and lead to "us", while the variant after ES is ignored.
        DeviceProfile.Current = new DeviceProfile();
        Assert.Equal((country, isKorean), (Player.GetNation_Tarn(), Player.IsRegNationKR));
    }

    [Fact]
    public void If_the_account_has_another_player_the_guest_can_keep_his_own()
    {
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        LogOut();
        var guest = Player.UID;
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        // The other player is active even before a restart, so canceling has to bring the guest
        // back.
        Assert.NotEqual(guest, Player.UID);
        Finish(GameManager.Instance.CancelFederationLink());
        RestartGame();
        Assert.Equal((guest, ELoginType.Guest), (Player.UID, GameManager.Instance.LoginType.Value));
    }

    [Fact]
    public void Canceling_the_last_step_of_an_account_deletion_keeps_the_account_without_an_error()
    {
        PageInput.Enqueue("Oskar");
        Finish(GameManager.Instance.LinkFederation(ELoginType.Apple));
        RestartGame();
        var player = Player.UID;
        var previousHandler = Player.DefaultErrorHandler;
        // An error shown to the player would only be a message. Throwing here turns it into a
        // failed test.
        Player.SetDefaultErrorHandler(static error => throw new InvalidOperationException($"Unexpected error for the player: {error}."));
        PageInput.Enqueue("Cancel");
        // The deletion waits for the dialog, so it is only started here and finished after the
        // button was pressed.
        var deletion = GameManager.Instance.DeleteAccount();
        UiManager.Get<Canvas_SocialPopup>().btn_idDelete.button!.Press();
        Finish(deletion);
        Player.SetDefaultErrorHandler(previousHandler);
        RestartGame();
        Assert.Equal((player, ELoginType.Apple), (Player.UID, GameManager.Instance.LoginType.Value));
    }

    [Theory]
    [InlineData("preferences.json")]
    [InlineData("preferences.key")]
    [InlineData("keychain.json")]
    public void After_losing_a_device_file_the_player_is_restored_without_a_dialog(string file)
    {
        var player = Player.UID;
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        // The second round checks that the state rebuilt after the first loss can be recovered in
        // the same way.
        for (var i = 0; i < 2; i++)
        {
            RestartGame();
            // The services stop and the preferences are flushed before the file is deleted, so
            // that no later write brings it back.
            Finish(LocalServices.StopAsync());
            Preferences.Flush();
            File.Delete(Storage.GetPath(file));
            RestartGame();
            Assert.Equal(player, Player.UID);
            // No button is pressed here: linking the player's own account again must succeed
            // without a dialog.
            Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
            Assert.Equal((player, ELoginType.Google), (Player.UID, GameManager.Instance.LoginType.Value));
        }
    }

    private void LogOut()
    {
        // Set before the logout as a mark of the old player, to show that the next one doesn't
        // inherit it.
        AlertManager.SetCustomAlert("profile_31003", true);
        Assert.True(Finish(GameManager.Instance.LogoutInternal()));
        RestartGame();
        Assert.False(AlertManager.GetCustomAlert("profile_31003")); // belonged to the previous player
    }

    private sealed class DeviceWithCulture(string system) : DeviceProfile
    {
        public override CultureInfo Culture => new(system);
    }
}
