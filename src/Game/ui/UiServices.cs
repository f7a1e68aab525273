using System.Diagnostics.CodeAnalysis;
using System.Numerics;

namespace HVT;

/// <summary>
/// Delegates through which shared widgets call the lobby. By default, every feature is unlocked and the other delegates do
/// nothing.
/// </summary>
public static class UiServices
{
    static UiServices() => Reset();

    public static Func<EUnlockContent, bool> IsContentsUnlocked { get; set; }

    /// <summary>Opens the tooltip for the item in a slot.</summary>
    public static Action<ItemSlotBase> ShowSlotItemDesc { get; set; }

    /// <summary>Plays the animation of currency icons that fly from a screen position to their counter.</summary>
    public static Action<int, Vector2> DoCurrencyAnim { get; set; }

    /// <summary>The lobby's top bar, or null outside the lobby.</summary>
    public static Func<UiView?> GetTopBar { get; set; }

    [MemberNotNull(nameof(IsContentsUnlocked), nameof(ShowSlotItemDesc), nameof(DoCurrencyAnim), nameof(GetTopBar))]
    public static void Reset()
    {
        IsContentsUnlocked = static _ => true;
        ShowSlotItemDesc = static _ => { };
        DoCurrencyAnim = static (_, _) => { };
        GetTopBar = static () => null;
    }
}
