/*
 * Requests video ads and checks the result for one watched to its end, closed early, cut off by a
 * scene change or failed with a simulated code. RequestAd passes a callback that stores the result
 * in a field, then runs two frames. Null in that field means that the callback hasn't been called.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Shell;

public sealed class VideoAdTests : UiTestBase
{
    private readonly VideoAdController _controller = new();
    private VideoAdResultType? _result;

    private AdsManager RequestAd()
    {
        var adsManager = new AdsManager(_controller);
        adsManager.RequestAds(result => _result = result);
        HeadlessHost.RunFrames(2);
        return adsManager;
    }

    [Fact]
    public void Watching_an_ad_to_the_end_succeeds_and_closes_it()
    {
        Time.Scale = 0; // as in a paused battle
        RequestAd();
        // The ad is still running after 12.5 seconds and over one second later, although the
        // game's time stands still.
        HeadlessHost.RunFor(12.5f);
        Assert.Null(_result);
        HeadlessHost.RunFor(1);
        Assert.Equal(VideoAdResultType.Success, _result);
        Assert.Empty(UiManager.StaticRoot.popup.Children);
        Assert.Empty(LogLines);
    }

    [Fact]
    public void Closing_an_ad_early_gives_no_reward()
    {
        var adsManager = RequestAd();
        Assert.True(Bramwick.BackButton.Back());
        HeadlessHost.RunFrames(2);
        Assert.Equal((VideoAdResultType.FailedUserCancel, "3000"), (_result!.Value, adsManager.ErrorCode));
        Assert.Empty(UiManager.StaticRoot.popup.Children);
    }

    [Fact]
    public void A_scene_change_closes_the_ad_without_calling_back()
    {
        CTS.RefreshSceneCts(); // starts a scene, which the second call ends
        RequestAd();
        CTS.RefreshSceneCts();
        // Longer than a whole ad takes in the test above, so a late callback would have arrived by
        // now.
        HeadlessHost.RunFor(14);
        Assert.Null(_result);
        Assert.Empty(UiManager.StaticRoot.popup.Children);
    }

    [Theory]
    [InlineData("-1009", VideoAdResultType.FailedNetworkError)]
    [InlineData("-5001", VideoAdResultType.FailedLimitCap)]
    [InlineData("204", VideoAdResultType.FailedLimitCap)]
    [InlineData("-1", VideoAdResultType.FailedEtc)]
    [InlineData("-23", VideoAdResultType.FailedNoAvailableAds)]
    public void Ad_errors_can_be_simulated(string code, VideoAdResultType result)
    {
        // Has to be set before the request. The failure is already there after the two frames that
        // RequestAd runs.
        _controller.SimulatedErrorCode = code;
        Assert.Equal(code, RequestAd().ErrorCode);
        Assert.Equal(result, _result);
    }
}
