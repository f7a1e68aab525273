using Emberwatch.Engine;
using Qel.Common;

namespace Emberwatch.Game.Tests.Platform;

public sealed class HarnessTests : Phone
{
    [Fact]
    public void Its_buttons_answer_at_each_start_and_a_refusal_can_be_thought_over()
    {
        ServerManager.Server = new PlayerServer(); // the harness needs the master data of the real game server
        foreach (var tap in new[] { "Not now", "Back to the fire", "I agree" })
            Taps.Enqueue(tap);
        for (var start = 0; start < 3; start++)
        {
            SwitchOn();
            var harness = Template.Create("Dev/Harness").GetInChildren<GrpcClientTest>()!;
            Finish(Async.Until(() => harness.Ready));
            harness.Object.DestroyNow();
        }
        Assert.Equal(["Camp rules", "Terms", "Camp rules"], Read);
    }
}
