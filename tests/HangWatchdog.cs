using System.Diagnostics;
using System.Runtime.CompilerServices;
using Emberwatch.Engine;

namespace Emberwatch.Tests;

/// <summary>
/// Keeps the test runner from hanging. The runner waits until all async code of a test has ended, but work posted to the main
/// thread after the test's last frame would never run. If no frame was run and no CPU time used for a while, a background thread
/// runs that work. Tests that leave a lot of such work behind call <see cref="MainThread.UseCurrentThread"/> first to avoid the
/// wait.
/// </summary>
internal static class HangWatchdog
{
    private static readonly TimeSpan s_checkInterval = TimeSpan.FromSeconds(8), s_maxIdleCpuTime = TimeSpan.FromSeconds(0.8);

    [ModuleInitializer]
    internal static void Start() => new Thread(Run) { IsBackground = true }.Start();

    private static void Run()
    {
        for (var (lastFrame, lastCpuTime) = (-1, TimeSpan.Zero); ;)
        {
            Thread.Sleep(s_checkInterval);
            var cpuTime = Environment.CpuUsage.TotalTime; // distinguishes a slow frame from a stuck test
            if (lastFrame == Time.FrameCount && cpuTime - lastCpuTime < s_maxIdleCpuTime && !Debugger.IsAttached) // a breakpoint looks idle as well
                // Use another thread each time: once the stuck test has ended, the runner may run the next tests on this thread.
                new Thread(MainThread.RunPostedCalls) { IsBackground = true }.Start();
            (lastFrame, lastCpuTime) = (Time.FrameCount, cpuTime);
        }
    }
}
