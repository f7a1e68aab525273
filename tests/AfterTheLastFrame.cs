using System.Diagnostics;
using System.Runtime.CompilerServices;
using Emberwatch.Engine;

namespace Emberwatch.Tests;

/// <summary>
/// The runner waits until everything that a test awaits has ended, and disposes of fixtures only then. What another thread
/// hands over after the test's last frame would keep it waiting for ever: when nobody plays or computes any more, somebody
/// else takes it off. Tests that leave much behind call <see cref="MainThread.Claim"/> first, and nobody waits.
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
            var now = Environment.CpuUsage.TotalTime; // a crowded machine may take long over a single frame
            if (seen == Time.Frame && now - spent < s_idle && !Debugger.IsAttached) // at a breakpoint somebody still plays
                new Thread(MainThread.Pump) { IsBackground = true }.Start(); // the runner may go on with its next tests there
            (seen, spent) = (Time.Frame, now);
        }
    }
}
