using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>The pictures that the driver has taken and nobody has seen yet.</summary>
internal static unsafe class PictureQueue
{
    private static readonly string s_graphics =
        OperatingSystem.IsWindows() ? "opengl32.dll" : OperatingSystem.IsMacOS() ? "/System/Library/Frameworks/OpenGL.framework/OpenGL" : "libGL.so.1";

    private static readonly delegate* unmanaged<void> s_finish =
        NativeLibrary.TryLoad(s_graphics, out var library) && NativeLibrary.TryGetExport(library, "glFinish", out var place) ? (delegate* unmanaged<void>)place : null;

    /// <summary>Waits until the last one is seen; some drivers only wait until it is drawn.</summary>
    public static void Await()
    {
        if (s_finish != null)
            s_finish();
    }
}
