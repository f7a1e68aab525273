namespace HVT;

/// <summary>Shortcuts for raising UI events.</summary>
internal static class UiEvents
{
    private static readonly object[] s_noArguments = [];

    public static void Raise(UiEvent what) => UiEventManager<UiEvent>.Instance.Event(what, s_noArguments);

    public static void Raise(UiEvent what, params object[] arguments) => UiEventManager<UiEvent>.Instance.Event(what, arguments);
}
