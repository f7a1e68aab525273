namespace HVT;

/// <summary>Tells the screens what happened: in a battle, in the purse, in the mail.</summary>
internal static class UiEvents
{
    private static readonly object[] s_nothing = [];

    public static void Raise(UiEvent what) => UiEventManager<UiEvent>.Instance.Event(what, s_nothing);

    public static void Raise(UiEvent what, params object[] arguments) => UiEventManager<UiEvent>.Instance.Event(what, arguments);
}
