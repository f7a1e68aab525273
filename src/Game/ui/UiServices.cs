using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using Emberwatch.Engine;

namespace HVT;

/// <summary>
/// What the shared widgets ask of the rest of the game. Each neighbour puts its own answer in place when it starts;
/// until then everything is open and the purse is empty.
/// </summary>
public static class UiServices
{
    static UiServices() => Reset();

    public static Func<EUnlockContent, bool> IsContentsUnlocked { get; set; }

    /// <summary>How much of a currency the player holds.</summary>
    public static Func<int, long> CurrencyAmount { get; set; }

    /// <summary>Opens the tooltip of the item in a slot.</summary>
    public static Action<ItemSlotBase> ShowSlotItemDesc { get; set; }

    /// <summary>Flies icons of a currency from a place on the screen to its counter.</summary>
    public static Action<int, Vector2> DoCurrencyAnim { get; set; }

    /// <summary>The lobby's top bar, or null outside the lobby.</summary>
    public static Func<UiView?> TopBar { get; set; }

    [MemberNotNull(nameof(IsContentsUnlocked), nameof(CurrencyAmount), nameof(ShowSlotItemDesc), nameof(DoCurrencyAnim), nameof(TopBar))]
    public static void Reset()
    {
        IsContentsUnlocked = static _ => true;
        CurrencyAmount = static _ => 0;
        ShowSlotItemDesc = static _ => { };
        DoCurrencyAnim = static (_, _) => { };
        TopBar = static () => null;
    }
}
