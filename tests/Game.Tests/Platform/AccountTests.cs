using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;

namespace Emberwatch.Game.Tests.Platform;

public sealed class AccountTests : Phone
{
    [Fact]
    public void A_guest_is_signed_in_silently_and_known_again()
    {
        var first = Finish(TarnSdk.Auth.LoginByFirebaseGuestAsync());
        Assert.True(first.Member.IsGuestLogin);
        SwitchOn();
        var again = Finish(TarnSdk.Auth.AutoLoginByFirebaseAsync());
        Assert.Equal(first.Member.MemberId, again.Member.MemberId);
    }
}
