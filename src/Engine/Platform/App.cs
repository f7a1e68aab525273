namespace Emberwatch.Engine;

/// <summary>Application events: focus and shutdown. Reported by the host, or by tests.</summary>
public static class App
{
    /// <summary>Raised when the window gains (true) or loses (false) the focus. While it is minimized, no frames run.</summary>
    public static event Action<bool>? FocusChanged;

    /// <summary>Raised before the process exits: the last chance to save. Unfinished async methods are not awaited.</summary>
    public static event Action? Quitting;

    public static bool IsFocused { get; private set; } = true;

    internal static bool ShouldQuit { get; private set; }

    /// <summary>Exits the game after this frame.</summary>
    public static void Quit() => ShouldQuit = true;

    public static void ReportFocus(bool focused)
    {
        if (IsFocused == focused)
            return;
        IsFocused = focused;
        if (!focused)
            Input.Release();
        InvokeAll(FocusChanged, it => it(focused));
    }

    public static void RaiseQuitting() => InvokeAll(Quitting, static it => it());

    private static void InvokeAll<T>(T? handlers, Action<T> call) where T : Delegate
    {
        foreach (var handler in handlers?.GetInvocationList() ?? [])
            ExceptionGuard.Run((T)handler, call);
    }
}
