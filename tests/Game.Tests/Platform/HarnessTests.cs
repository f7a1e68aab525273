/*
 * Starts the SDK three times, creates a harness after each start, waits until it is ready, and
 * finally compares the pages shown in all starts.
 */
using Emberwatch.Engine;
using Qel.Common;

namespace Emberwatch.Game.Tests.Platform;

public sealed class HarnessTests : ServiceTestBase
{
    [Fact]
    public void The_harness_is_ready_after_each_start_and_declined_terms_are_shown_again()
    {
        ServerManager.Server = new PlayerServer(); // the harness needs the master data of the real game server
        foreach (var tap in new[] { "Not now", "Back to the fire", "I agree" })
            PageInput.Enqueue(tap);
        for (var start = 0; start < 3; start++)
        {
            RestartSdk();
            var harness = Template.Create("Dev/Harness").GetInChildren<GrpcClientTest>()!;
            Finish(Async.Until(() => harness.IsReady));
            // Removed so that the next start gets a harness of its own.
            harness.Object.DestroyNow();
        }
        Assert.Equal(["Camp rules", "Terms", "Camp rules"], ShownPages);
    }
}
