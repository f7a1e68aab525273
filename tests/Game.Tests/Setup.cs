using System.Globalization;
using System.Runtime.CompilerServices;

// The engine's state is static, as there is one game per process: tests must not run in parallel.
[assembly: CollectionBehavior(DisableTestParallelization = true)]

namespace Emberwatch.Game.Tests;

internal static class Setup
{
    /// <summary>Sets the same culture as the game's Program.cs.</summary>
    [ModuleInitializer]
    internal static void SetCulture() => CultureInfo.DefaultThreadCurrentCulture = CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
}
