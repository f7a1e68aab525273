using System.Numerics;
using Emberwatch.Engine;

namespace HVT;

/// <summary>
/// What the shared widgets ask of the rest of the game. Each neighbour puts its own answer in place when it starts;
/// until then everything is open and the purse is empty.
/// </summary>
public static class UiServices
{
    public static Func<EUnlockContent, bool> IsContentsUnlocked { get; set; } = static _ => true;

    /// <summary>How much of a currency the player holds.</summary>
    public static Func<int, long> CurrencyAmount { get; set; } = static _ => 0;

    /// <summary>Opens the tooltip of the item in a slot.</summary>
    public static Action<ItemSlotBase> ShowSlotItemDesc { get; set; } = static _ => { };

    /// <summary>Flies icons of a currency from a place on the screen to its counter.</summary>
    public static Action<int, Vector2> DoCurrencyAnim { get; set; } = static (_, _) => { };

    /// <summary>The lobby's top bar, or null outside the lobby.</summary>
    public static Func<UiView?> TopBar { get; set; } = static () => null;
}
