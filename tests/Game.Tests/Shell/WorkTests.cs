/*
 * Lets one work item run its time, completes another by hand and keeps a third at speed zero. Both
 * handlers write to one list, which shows the order of events and that no item raised two.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Shell;

public sealed class WorkTests : UiTestBase
{
    [Fact]
    public void Work_completes_over_time_or_immediately_and_raises_a_single_event()
    {
        var events = new List<(EWorkEvent, WorkItem)>();
        Action<WorkItem> done = work => events.Add((EWorkEvent.OnWorkDone, work)), completed = work => events.Add((EWorkEvent.OnWorkCompleted, work));
        WorkManager.AddWorkEvent(EWorkEvent.OnWorkDone, done);
        WorkManager.AddWorkEvent(EWorkEvent.OnWorkCompleted, completed);
        WorkItem slow = new(3), quick = new(10), never = new(1) { WorkSpeed = 0 };
        foreach (var work in new[] { slow, quick, never })
            WorkManager.Instance.AddWork(work);
        quick.Complete();
        // A change of scene must not stop the work in progress.
        Scenes.Register("elsewhere", static () => { });
        Scenes.Load("elsewhere");
        // Just past the 3 seconds of the slow item. The idle one needs 1 and would be done if it
        // advanced.
        HeadlessHost.RunFor(3.1f);
        // Removed before the assertions, so a failing one doesn't leave handlers behind.
        WorkManager.RemovWorkEvent(EWorkEvent.OnWorkDone, done);
        WorkManager.RemovWorkEvent(EWorkEvent.OnWorkCompleted, completed);
        Assert.Equal([(EWorkEvent.OnWorkCompleted, quick), (EWorkEvent.OnWorkDone, slow)], events);
        Assert.Equal((3f, true), (slow.CurrentWork, WorkManager.Instance.IsWorking(never)));
    }
}
