using System.Diagnostics;
using System.Runtime.CompilerServices;
using Emberwatch.Engine;

namespace Emberwatch.Tests;

/// <summary>
/// Keeps the test runner from hanging. The runner waits until all async code of a test has ended, but work posted to the main
/// thread after the test's last frame would never run. If no frame was run and no CPU time used for a while, a background thread
/// runs that work. Tests that leave much of it behind avoid the wait by calling <see cref="MainThread.Claim"/> first.
/// </summary>
internal static class AfterTheLastFrame
{
    private static readonly TimeSpan s_patience = TimeSpan.FromSeconds(8), s_idle = TimeSpan.FromSeconds(0.8);

    [ModuleInitializer]
    internal static void Watch() => new Thread(Look) { IsBackground = true }.Start();

    private static void Look()
    {
        for (var (seen, spent) = (-1, TimeSpan.Zero); ;)
        {
            Thread.Sleep(s_patience);
            var now = Environment.CpuUsage.TotalTime; // distinguishes a slow frame from a stuck test
            if (seen == Time.Frame && now - spent < s_idle && !Debugger.IsAttached) // a breakpoint looks idle as well
                new Thread(MainThread.Pump) { IsBackground = true }.Start(); // a new thread: the runner may run its next tests on it
            (seen, spent) = (Time.Frame, now);
        }
    }
}
