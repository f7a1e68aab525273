using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>The frames that the graphics driver has queued but not yet shown.</summary>
internal static unsafe class PictureQueue
{
    private static readonly string s_graphics =
        OperatingSystem.IsWindows() ? "opengl32.dll" : OperatingSystem.IsMacOS() ? "/System/Library/Frameworks/OpenGL.framework/OpenGL" : "libGL.so.1";

    private static readonly delegate* unmanaged<void> s_finish =
        NativeLibrary.TryLoad(s_graphics, out var library) && NativeLibrary.TryGetExport(library, "glFinish", out var place) ? (delegate* unmanaged<void>)place : null;

    /// <summary>Blocks until the last frame is on screen. With some drivers, only until it is rendered.</summary>
    public static void Await()
    {
        if (s_finish != null)
            s_finish();
    }
}
