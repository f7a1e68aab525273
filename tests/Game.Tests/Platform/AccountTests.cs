/*
 * Calls the account functions of TarnSdk.Auth directly, without the game, and follows the MemberId
 * through sign-in, linking, logout and deletion. RestartSdk imitates a new start of the app, after
 * which only stored credentials can identify the member. Pages are answered in advance: PageInput
 * holds the entries for the Apple pages in the order of their use, and ChosenAccount decides the
 * outcome of the Google sign-in.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Vey.Engine;
using Vey.Engine.Firebase.Auth;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;
using Vey.Engine.Tarn.Auth.Firebase.Apple;
using Vey.Engine.Tarn.Auth.Firebase.Google;

namespace Emberwatch.Game.Tests.Platform;

public sealed class AccountTests : ServiceTestBase
{
    [Fact]
    public void A_guest_is_signed_in_without_a_dialog_and_recognized_later()
    {
        var first = LogInAsGuest();
        Assert.Equal((true, "GUEST"), (first.IsGuestLogin, first.RegPath));
        RestartSdk();
        Assert.Equal(first.MemberId, Finish(TarnSdk.Auth.AutoLoginByFirebaseAsync()).Member.MemberId);
        // An explicit guest sign-in also returns the known guest instead of creating a second one.
        Assert.Equal(first.MemberId, LogInAsGuest().MemberId);
    }

    [Fact]
    public void Linking_a_provider_keeps_the_guest_account_and_the_last_link_cant_be_removed()
    {
        var guest = LogInAsGuest();
        var linked = Finish(TarnSdk.Auth.LinkFirebaseGoogleAsync());
        Assert.Equal((guest.MemberId, "FIREBASE_google"), (linked.Member.MemberId, linked.Member.RegPath));
        // Google is the only link at this point. Once Apple is linked as well, the same call
        // succeeds below.
        Assert.Throws<TarnFirebaseAuthUnlinkException>(() => Finish(TarnSdk.Auth.UnlinkFirebaseGoogleAsync()));

        PageInput.Enqueue("Oskar");
        Assert.Equal(guest.MemberId, Finish(TarnSdk.Auth.LinkFirebaseAppleAsync()).Member.MemberId);
        Assert.True(Finish(TarnSdk.Auth.UnlinkFirebaseGoogleAsync()));
        RestartSdk();
        Assert.Equal(guest.MemberId, Finish(TarnSdk.Auth.AutoLoginByFirebaseAsync()).Member.MemberId);
        Assert.Equal([IdentityProviders.Apple], VeyFirebaseAuth.ProviderIds);

        // Meant for the Apple sign-in at the end of this test. The logout and the guest sign-in
        // before it don't use up an entry.
        PageInput.Enqueue("Oskar");
        Finish(TarnSdk.Auth.LogoutByFirebaseAsync());
        Assert.NotEqual(guest.MemberId, LogInAsGuest().MemberId);
        Assert.Equal(guest.MemberId, Finish(TarnSdk.Auth.LoginByFirebaseAppleAsync()).Member.MemberId);
    }

    [Fact]
    public void A_provider_account_that_belongs_to_another_member_cant_be_linked()
    {
        var owner = Finish(TarnSdk.Auth.LoginByFirebaseGoogleAsync()).Member.MemberId;
        var device = TarnSdk.Auth.Udid;
        Finish(TarnSdk.Auth.LogoutByFirebaseAsync());
        // The logout gives the device a new identifier, so the guest created next is another
        // member than the owner.
        Assert.NotEqual(device, TarnSdk.Auth.Udid);
        var guest = LogInAsGuest().MemberId;
        var conflict = Assert.Throws<TarnFirebaseAuthLinkConflictException>(() => Finish(TarnSdk.Auth.LinkFirebaseGoogleAsync()));
        // The conflict names the owner as text, hence the ToString. The failed link leaves the
        // guest signed in.
        Assert.Equal(owner.ToString(), conflict.ConflictInfo!.MemberId);
        Assert.Equal(guest, TarnSdk.Auth.LoggedMember!.MemberId);
    }

    [Fact]
    public void Canceling_a_sign_in_keeps_the_current_account()
    {
        var guest = LogInAsGuest().MemberId;
        // No chosen account means that the Google dialog was canceled. The Apple page can be left
        // by "Cancel" or "back", and each way ends in the same exception.
        ChosenAccount = null;
        Assert.Throws<VeyCancelException>(() => Finish(TarnSdk.Auth.LoginByFirebaseGoogleAsync()));
        PageInput.Enqueue("Cancel");
        Assert.Throws<VeyCancelException>(() => Finish(TarnSdk.Auth.LoginByFirebaseAppleAsync()));
        PageInput.Enqueue("back");
        Assert.Throws<VeyCancelException>(() => Finish(TarnSdk.Auth.LoginByFirebaseAppleAsync()));
        // An automatic login shows that the stored credentials survived the canceled attempts,
        // too.
        Assert.Equal(guest, Finish(TarnSdk.Auth.AutoLoginByFirebaseAsync()).Member.MemberId);
    }

    [Fact]
    public void After_deleting_an_account_the_next_sign_in_creates_a_new_one()
    {
        PageInput.Enqueue("Sable");
        var member = Finish(TarnSdk.Auth.LoginByFirebaseAppleAsync()).Member.MemberId;
        PageInput.Enqueue("Sable"); // Apple requires another sign-in before an account is deleted
        Assert.NotNull(Finish(TarnSdk.Auth.LeaveByFirebaseAsync(0)).RevokeApple);
        Assert.False(TarnSdk.Auth.IsLogin);
        // The deletion also removes what an automatic login needs, so the user has to sign in
        // again.
        Assert.Throws<TarnLoginRequiredException>(() => Finish(TarnSdk.Auth.AutoLoginByFirebaseAsync()));
        PageInput.Enqueue("Sable");
        // The same Apple user gets a new member, because the old one no longer exists.
        Assert.NotEqual(member, Finish(TarnSdk.Auth.LoginByFirebaseAppleAsync()).Member.MemberId);
    }

    [Fact]
    public void If_the_services_lost_their_data_the_device_can_sign_in_as_a_new_guest()
    {
        LogInAsGuest();
        // The services have to stop before their data is deleted, and RestartSdk then starts with
        // an empty state.
        GameProcess.Stop();
        Directory.Delete(Path.Combine(Folder, "services"), recursive: true);
        RestartSdk();
        Assert.ThrowsAny<VeyException>(() => Finish(TarnSdk.Auth.AutoLoginByFirebaseAsync()));
        // The first guest sign-in still fails after the loss, and only the next one succeeds. A
        // caller therefore has to be ready to try again.
        Assert.ThrowsAny<VeyException>(() => LogInAsGuest());
        Assert.True(LogInAsGuest().IsGuestLogin);
    }

    [Fact]
    public void Switching_the_environment_clears_the_login_and_the_preferences()
    {
        LogInAsGuest();
        Preferences.SetText("mine", "gone");
        // The order matters: the SDK is reset and reloaded first, and the environment is set
        // before InitAsync, which then finds it changed.
        HeadlessHost.Reset();
        TarnSdk.Reload();
        TarnSettings.Environment = TarnEnvironment.Qa;
        Assert.True(Finish(TarnSdk.InitAsync()));
        Assert.False(TarnSdk.Auth.IsLogin || Preferences.Has("mine"));
        // True was the answer to the changed environment. A second call finds nothing to switch
        // and returns false.
        Assert.False(Finish(TarnSdk.InitAsync()));
    }

    private static TarnAuthMemberResult LogInAsGuest() => Finish(TarnSdk.Auth.LoginByFirebaseGuestAsync()).Member;
}
