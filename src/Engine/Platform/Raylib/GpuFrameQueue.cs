using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>The frames that the graphics driver has queued but not yet shown.</summary>
internal static unsafe class GpuFrameQueue
{
    private static readonly string s_openGlLibrary =
        OperatingSystem.IsWindows() ? "opengl32.dll" : OperatingSystem.IsMacOS() ? "/System/Library/Frameworks/OpenGL.framework/OpenGL" : "libGL.so.1";

    private static readonly delegate* unmanaged<void> s_glFlush = LoadFunction("glFlush"), s_glFinish = LoadFunction("glFinish");

    /// <summary>Makes the GPU start to render the frame. Otherwise, some drivers only start at the buffer swap.</summary>
    public static void StartRendering()
    {
        if (s_glFlush != null)
            s_glFlush();
    }

    /// <summary>Blocks until the last frame is on screen. With some drivers, only until it is rendered.</summary>
    public static void WaitUntilPresented()
    {
        if (s_glFinish != null)
            s_glFinish();
    }

    private static delegate* unmanaged<void> LoadFunction(string name) =>
        NativeLibrary.TryLoad(s_openGlLibrary, out var library) && NativeLibrary.TryGetExport(library, name, out var address) ? (delegate* unmanaged<void>)address : null;
}
