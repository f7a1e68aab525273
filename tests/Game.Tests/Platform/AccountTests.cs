using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Vey.Engine;
using Vey.Engine.Firebase.Auth;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;
using Vey.Engine.Tarn.Auth.Firebase.Apple;
using Vey.Engine.Tarn.Auth.Firebase.Google;

namespace Emberwatch.Game.Tests.Platform;

public sealed class AccountTests : Phone
{
    [Fact]
    public void A_guest_is_signed_in_silently_and_known_again()
    {
        var first = Guest();
        Assert.Equal((true, "GUEST"), (first.IsGuestLogin, first.RegPath));
        SwitchOn();
        Assert.Equal(first.MemberId, Finish(TarnSdk.Auth.AutoLoginByFirebaseAsync()).Member.MemberId);
        Assert.Equal(first.MemberId, Guest().MemberId);
    }

    [Fact]
    public void A_guest_who_links_keeps_the_account_and_always_one_way_into_it()
    {
        var guest = Guest();
        var linked = Finish(TarnSdk.Auth.LinkFirebaseGoogleAsync());
        Assert.Equal((guest.MemberId, "FIREBASE_google"), (linked.Member.MemberId, linked.Member.RegPath));
        Assert.Throws<TarnFirebaseAuthUnlinkException>(() => Finish(TarnSdk.Auth.UnlinkFirebaseGoogleAsync()));

        Taps.Enqueue("Oskar");
        Assert.Equal(guest.MemberId, Finish(TarnSdk.Auth.LinkFirebaseAppleAsync()).Member.MemberId);
        Assert.True(Finish(TarnSdk.Auth.UnlinkFirebaseGoogleAsync()));
        SwitchOn();
        Assert.Equal(guest.MemberId, Finish(TarnSdk.Auth.AutoLoginByFirebaseAsync()).Member.MemberId);
        Assert.Equal([IdentityProviders.Apple], VeyFirebaseAuth.ProviderIds);

        Taps.Enqueue("Oskar");
        Finish(TarnSdk.Auth.LogoutByFirebaseAsync());
        Assert.NotEqual(guest.MemberId, Guest().MemberId);
        Assert.Equal(guest.MemberId, Finish(TarnSdk.Auth.LoginByFirebaseAppleAsync()).Member.MemberId);
    }

    [Fact]
    public void An_account_of_somebody_else_can_t_be_linked()
    {
        var owner = Finish(TarnSdk.Auth.LoginByFirebaseGoogleAsync()).Member.MemberId;
        var device = TarnSdk.Auth.Udid;
        Finish(TarnSdk.Auth.LogoutByFirebaseAsync());
        Assert.NotEqual(device, TarnSdk.Auth.Udid);
        var guest = Guest().MemberId;
        var conflict = Assert.Throws<TarnFirebaseAuthLinkConflictException>(() => Finish(TarnSdk.Auth.LinkFirebaseGoogleAsync()));
        Assert.Equal(owner.ToString(), conflict.ConflictInfo!.MemberId);
        Assert.Equal(guest, TarnSdk.Auth.LoggedMember!.MemberId);
    }

    [Fact]
    public void Who_chooses_no_account_stays_who_they_are()
    {
        var guest = Guest().MemberId;
        Chosen = null;
        Assert.Throws<VeyCancelException>(() => Finish(TarnSdk.Auth.LoginByFirebaseGoogleAsync()));
        Taps.Enqueue("Cancel");
        Assert.Throws<VeyCancelException>(() => Finish(TarnSdk.Auth.LoginByFirebaseAppleAsync()));
        Taps.Enqueue("back");
        Assert.Throws<VeyCancelException>(() => Finish(TarnSdk.Auth.LoginByFirebaseAppleAsync()));
        Assert.Equal(guest, Finish(TarnSdk.Auth.AutoLoginByFirebaseAsync()).Member.MemberId);
    }

    [Fact]
    public void Who_leaves_begins_anew()
    {
        Taps.Enqueue("Sable");
        var member = Finish(TarnSdk.Auth.LoginByFirebaseAppleAsync()).Member.MemberId;
        Taps.Enqueue("Sable"); // Apple requires another sign-in before an account is deleted
        Assert.NotNull(Finish(TarnSdk.Auth.LeaveByFirebaseAsync(0)).RevokeApple);
        Assert.False(TarnSdk.Auth.IsLogin);
        Assert.Throws<TarnLoginRequiredException>(() => Finish(TarnSdk.Auth.AutoLoginByFirebaseAsync()));
        Taps.Enqueue("Sable");
        Assert.NotEqual(member, Finish(TarnSdk.Auth.LoginByFirebaseAppleAsync()).Member.MemberId);
    }

    [Fact]
    public void A_device_whose_services_lost_their_data_signs_in_anew()
    {
        Guest();
        Machine.CloseGame();
        Directory.Delete(Path.Combine(Folder, "services"), recursive: true);
        SwitchOn();
        Assert.ThrowsAny<VeyException>(() => Finish(TarnSdk.Auth.AutoLoginByFirebaseAsync()));
        Assert.ThrowsAny<VeyException>(() => Guest());
        Assert.True(Guest().IsGuestLogin);
    }

    [Fact]
    public void Another_environment_knows_nothing_of_this_one()
    {
        Guest();
        Preferences.SetText("mine", "gone");
        HeadlessHost.Begin();
        TarnSdk.Reload();
        TarnSettings.Environment = TarnEnvironment.Qa;
        Assert.True(Finish(TarnSdk.InitAsync()));
        Assert.False(TarnSdk.Auth.IsLogin || Preferences.Has("mine"));
        Assert.False(Finish(TarnSdk.InitAsync()));
    }

    private static TarnAuthMemberResult Guest() => Finish(TarnSdk.Auth.LoginByFirebaseGuestAsync()).Member;
}
