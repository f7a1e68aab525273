/*
 * Leads the player through the consent dialog and the information pages by queueing taps in
 * PageInput before a call, as Finish then runs the call to its end. The tests compare the titles
 * gathered in ShownPages, the returned answer and the agreement that the SDK keeps.
 */
using Vey.Engine;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;
using Vey.Engine.Tarn.Service;

namespace Emberwatch.Game.Tests.Platform;

public sealed class TermsTests : ServiceTestBase
{
    [Fact]
    public void The_terms_are_shown_once_and_the_players_choices_are_saved()
    {
        // From the camp rules, the first two taps open Terms and then Chances. The next two close
        // them again, which shows Terms and the rules once more and so makes five titles.
        foreach (var tap in new[] { "Terms", "Chances", "Back to the fire", "back", "Offers by day", "I agree" })
            PageInput.Enqueue(tap);
        var answer = Finish(TarnSdk.Terms.CheckPublisherPolicyAsync("US"));
        Assert.Equal((true, false), (answer.AdvertiseDay, answer.AdvertiseNight));
        Assert.Equal(["Camp rules", "Terms", "Chances", "Terms", "Camp rules"], ShownPages);
        RestartSdk();
        answer = Finish(TarnSdk.Terms.CheckPublisherPolicyAsync("US"));
        // No taps are queued after the restart, and the count of five proves that no further page
        // was shown.
        Assert.Equal((true, true, false, 5), (TarnSdk.Terms.Agree, answer.AdvertiseDay, answer.AdvertiseNight, ShownPages.Count));
    }

    [Theory]
    [InlineData("Not now")]
    [InlineData("back")]
    public void Declining_or_closing_the_terms_is_no_agreement(string tap)
    {
        PageInput.Enqueue(tap);
        Assert.Throws<VeyCancelException>(() => Finish(TarnSdk.Terms.CheckPublisherPolicyAsync(null)));
        Assert.False(TarnSdk.Terms.Agree);
    }

    [Fact]
    public void A_changed_ad_consent_applies_only_if_the_platform_has_saved_it()
    {
        Finish(TarnSdk.Auth.LoginByFirebaseGuestAsync());
        Assert.True(Finish(TarnSdk.Terms.SetAdvertisePolicyAsync(true, true)));
        // The failure starts after true, true has been saved, so the refused false, false must
        // leave both consents as they were.
        PlatformFailure = static _ => Server.Platform.SimulatedFailure.RespondWithError("E1", "no");
        Assert.Throws<TarnApiException>(() => Finish(TarnSdk.Terms.SetAdvertisePolicyAsync(false, false)));
        Assert.True(TarnSdk.Terms.IsAdvertiseDayAgree() && TarnSdk.Terms.IsAdvertiseNightAgree());
    }

    [Fact]
    public void All_information_pages_can_be_opened_and_closed()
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
            // One closing tap per page. The titles checked below follow the order of the array,
            // and the anchor shows up in the last one.
            PageInput.Enqueue("Back to the fire");
            Finish(open());
        }
        Assert.Equal(["Terms", "Privacy", "Your data", "Help", "Chances, watch"], ShownPages);
    }
}
