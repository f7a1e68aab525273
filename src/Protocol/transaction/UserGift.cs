namespace Qels.Common.Proto.Transaction;

public sealed partial class UserGift
{
    /// <summary>
    /// Value of <see cref="Item"/> for mails that the inbox hides, because they only tell the game what the player owns.
    /// </summary>
    public const string HiddenItem = "hidden";

    /// <summary>Value of <c>ShopPurchaseResponse.Item</c> if the purchased items were already sent by mail.</summary>
    public const string AlreadySentItem = "before";
}
