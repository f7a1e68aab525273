using System.Runtime.InteropServices;
using Lib = Raylib_cs.Raylib;

namespace Emberwatch.Engine;

/// <summary>The pictures that the driver has taken and nobody has seen yet.</summary>
internal static unsafe class PictureQueue
{
    /// <summary>Where the window library keeps the driver's own function, once the window is open.</summary>
    private static readonly delegate* unmanaged<void>* s_finish =
        NativeLibrary.TryLoad("raylib", typeof(Lib).Assembly, null, out var library) && NativeLibrary.TryGetExport(library, "glad_glFinish", out var place)
            ? (delegate* unmanaged<void>*)place
            : null;

    /// <summary>Waits until the last one is seen; some drivers only wait until it is drawn.</summary>
    public static void Await()
    {
        if (s_finish != null && *s_finish != null)
            (*s_finish)();
    }
}
