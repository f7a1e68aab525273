using Vey.Engine;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;
using Vey.Engine.Tarn.Service;

namespace Emberwatch.Game.Tests.Platform;

public sealed class TermsTests : Phone
{
    [Fact]
    public void The_terms_are_asked_for_once_and_keep_the_player_s_answers()
    {
        foreach (var tap in new[] { "Terms", "Chances", "Back to the fire", "back", "Offers by day", "I agree" })
            Taps.Enqueue(tap);
        var answer = Finish(TarnSdk.Terms.CheckPublisherPolicyAsync("US"));
        Assert.Equal((true, false), (answer.AdvertiseDay, answer.AdvertiseNight));
        Assert.Equal(["Camp rules", "Terms", "Chances", "Terms", "Camp rules"], Read);
        SwitchOn();
        answer = Finish(TarnSdk.Terms.CheckPublisherPolicyAsync("US"));
        Assert.Equal((true, true, false, 5), (TarnSdk.Terms.Agree, answer.AdvertiseDay, answer.AdvertiseNight, Read.Count));
    }

    [Theory]
    [InlineData("Not now")]
    [InlineData("back")]
    public void Who_does_not_agree_is_asked_again(string tap)
    {
        Taps.Enqueue(tap);
        Assert.Throws<VeyCancelException>(() => Finish(TarnSdk.Terms.CheckPublisherPolicyAsync(null)));
        Assert.False(TarnSdk.Terms.Agree);
    }

    [Fact]
    public void A_changed_mind_holds_when_the_platform_knows_it()
    {
        Finish(TarnSdk.Auth.LoginByFirebaseGuestAsync());
        Assert.True(Finish(TarnSdk.Terms.SetAdvertisePolicyAsync(true, true)));
        Trouble = static _ => Server.Platform.Trouble.Refuse("E1", "no");
        Assert.Throws<TarnApiException>(() => Finish(TarnSdk.Terms.SetAdvertisePolicyAsync(false, false)));
        Assert.True(TarnSdk.Terms.IsAdvertiseDayAgree() && TarnSdk.Terms.IsAdvertiseNightAgree());
    }

    [Fact]
    public void Pages_are_read_and_closed()
    {
        foreach (var open in new Func<Task>[]
        {
            static () => TarnSdk.Terms.OpenTermsAndPolicyAsync(null, null),
            static () => TarnSdk.Terms.OpenPrivacyPolicyAsync(null),
            static () => TarnSdk.Terms.OpenPersonalPolicyAsync(null),
            static () => TarnSdk.CustomerCenter.OpenAsync(FormType.Board, null),
            static () => TarnTermsService.OpenPolicyAsync("/api/mobile/global/chances", null, new Dictionary<string, string> { ["anchor"] = "watch" }),
        })
        {
            Taps.Enqueue("Back to the fire");
            Finish(open());
        }
        Assert.Equal(["Terms", "Privacy", "Your data", "Help", "Chances, watch"], Read);
    }
}
