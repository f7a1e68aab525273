namespace Emberwatch.Engine;

/// <summary>What the player's system does with the whole program. Hosts report it here; tests can too.</summary>
public static class App
{
    /// <summary>The player turned to another window (false) or came back (true). While the window is minimised no frame runs.</summary>
    public static event Action<bool>? FocusChanged;

    /// <summary>Last chance to save. Afterwards the program ends, whatever is still waiting.</summary>
    public static event Action? Quitting;

    public static bool IsFocused { get; private set; } = true;

    internal static bool ShallQuit { get; private set; }

    /// <summary>Ends the program after this frame.</summary>
    public static void Quit() => ShallQuit = true;

    public static void ReportFocus(bool focused)
    {
        if (IsFocused == focused)
            return;
        IsFocused = focused;
        if (!focused)
            Input.Release();
        Each(FocusChanged, it => it(focused));
    }

    public static void ReportQuit() => Each(Quitting, static it => it());

    private static void Each<T>(T? handlers, Action<T> call) where T : Delegate
    {
        foreach (var handler in handlers?.GetInvocationList() ?? [])
            Guard.Run((T)handler, call);
    }
}
