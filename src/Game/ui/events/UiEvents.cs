namespace HVT;

/// <summary>Shortcuts for raising UI events.</summary>
internal static class UiEvents
{
    private static readonly object[] s_noArguments = [];

    public static void Raise(UiEvent uiEvent) => UiEventManager<UiEvent>.Instance.Event(uiEvent, s_noArguments);

    public static void Raise(UiEvent uiEvent, params object[] arguments) => UiEventManager<UiEvent>.Instance.Event(uiEvent, arguments);
}
