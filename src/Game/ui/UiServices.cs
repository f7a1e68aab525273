using System.Diagnostics.CodeAnalysis;
using System.Numerics;

namespace HVT;

/// <summary>
/// What the shared widgets need of a lobby, which is not always there: until it puts its answers here, everything is open
/// and nothing happens. What the player has they ask <see cref="Player"/>.
/// </summary>
public static class UiServices
{
    static UiServices() => Reset();

    public static Func<EUnlockContent, bool> IsContentsUnlocked { get; set; }

    /// <summary>Opens the tooltip of the item in a slot.</summary>
    public static Action<ItemSlotBase> ShowSlotItemDesc { get; set; }

    /// <summary>Flies icons of a currency from a place on the screen to its counter.</summary>
    public static Action<int, Vector2> DoCurrencyAnim { get; set; }

    /// <summary>The lobby's top bar, or null outside the lobby.</summary>
    public static Func<UiView?> TopBar { get; set; }

    [MemberNotNull(nameof(IsContentsUnlocked), nameof(ShowSlotItemDesc), nameof(DoCurrencyAnim), nameof(TopBar))]
    public static void Reset()
    {
        IsContentsUnlocked = static _ => true;
        ShowSlotItemDesc = static _ => { };
        DoCurrencyAnim = static (_, _) => { };
        TopBar = static () => null;
    }
}
