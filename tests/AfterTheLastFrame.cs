using System.Diagnostics;
using System.Runtime.CompilerServices;
using Emberwatch.Engine;

namespace Emberwatch.Tests;

/// <summary>
/// The runner waits until everything that a test began has ended. What another thread hands over after the test's last
/// frame would keep it waiting for ever: when nobody plays any more, somebody else takes it off.
/// </summary>
internal static class AfterTheLastFrame
{
    private static readonly TimeSpan s_patience = TimeSpan.FromSeconds(8);

    [ModuleInitializer]
    internal static void Watch() => new Thread(Look) { IsBackground = true }.Start();

    private static void Look()
    {
        for (var seen = -1; ;)
        {
            Thread.Sleep(s_patience);
            if (seen == Time.Frame && !Debugger.IsAttached) // at a breakpoint somebody still plays
                new Thread(MainThread.Pump) { IsBackground = true }.Start(); // the runner may go on with its next tests there
            seen = Time.Frame;
        }
    }
}
