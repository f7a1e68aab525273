/*
 * Checks how AdsManager reports an ad shown by FilmAdController. Ask requests one, and its
 * callback stores the answer in _result, which stays null until then. The tests advance simulated
 * time to let the film end, cancel it or cut it off by a scene change.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Shell;

public sealed class AdvertTests : UiTestBase
{
    private readonly FilmAdController _films = new();
    private VideoAdResultType? _result;

    /// <summary>
    /// Runs two frames, which is enough for a requested failure to be answered.
    /// </summary>
    private AdsManager Ask()
    {
        var adverts = new AdsManager(_films);
        adverts.RequestAds(result => _result = result);
        HeadlessHost.Frames(2);
        return adverts;
    }

    [Fact]
    public void Who_watches_to_the_end_gets_the_reward_and_the_film_is_gone()
    {
        Time.Scale = 0; // as in a paused battle
        Ask();
        // The film ends between 12.5 and 13.5 seconds, although Time.Scale is 0.
        HeadlessHost.Run(12.5f);
        Assert.Null(_result);
        HeadlessHost.Run(1);
        Assert.Equal(VideoAdResultType.Success, _result);
        Assert.Empty(UiManager.StaticRoot.popup.Children);
        Assert.Empty(Logged);
    }

    [Fact]
    public void Who_leaves_early_gives_the_reward_up()
    {
        var adverts = Ask();
        Assert.True(Bramwick.BackButton.Back());
        HeadlessHost.Frames(2);
        Assert.Equal((VideoAdResultType.FailedUserCancel, "3000"), (_result!.Value, adverts.ErrorCode));
        Assert.Empty(UiManager.StaticRoot.popup.Children);
    }

    [Fact]
    public void With_the_way_to_the_title_the_film_ends_and_nobody_is_answered()
    {
        CTS.RefreshSceneCts(); // starts a scene, which the second call ends
        Ask();
        CTS.RefreshSceneCts();
        // Longer than the whole film, so an answer that was still to come would have arrived.
        HeadlessHost.Run(14);
        Assert.Null(_result);
        Assert.Empty(UiManager.StaticRoot.popup.Children);
    }

    [Theory]
    [InlineData("-1009", VideoAdResultType.FailedNetworkError)]
    [InlineData("-5001", VideoAdResultType.FailedLimitCap)]
    [InlineData("204", VideoAdResultType.FailedLimitCap)]
    [InlineData("-1", VideoAdResultType.FailedEtc)]
    [InlineData("-23", VideoAdResultType.FailedNoAvailableAds)]
    public void A_failure_can_be_asked_for(string code, VideoAdResultType result)
    {
        // Has to be set before Ask makes the request.
        _films.Failure = code;
        Assert.Equal(code, Ask().ErrorCode);
        Assert.Equal(result, _result);
    }
}
