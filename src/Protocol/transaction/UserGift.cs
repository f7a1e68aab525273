namespace Qels.Common.Proto.Transaction;

public sealed partial class UserGift
{
    /// <summary>In the place of the items: the mail is never shown, but tells the game what the player owns.</summary>
    public const string Hidden = "hidden";

    /// <summary>In the place of a purchase's goods: this payment was for an earlier one, whose goods came by mail.</summary>
    public const string CameBefore = "before";
}
