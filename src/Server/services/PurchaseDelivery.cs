using Emberwatch.Server.Calls;
using Emberwatch.Server.Content;
using Qels.Common.Proto;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Server.Services;

/// <summary>Grants store purchases. Items are sent to the player's mailbox, once for each payment.</summary>
internal sealed class PurchaseDelivery(IPlatform platform)
{
    /// <summary>
    /// Links the user to the platform member with this access token, to find the user's payments. Keeps earlier links: a guest
    /// who signs in becomes another member, but payments of the guest still count.
    /// </summary>
    public void LinkPlatformMember(Call call, long user, string accessToken)
    {
        if (platform.FindMember(accessToken) is not (> 0 and var member))
            return;
        call.Db.Execute("INSERT OR REPLACE INTO former_members (member, user) SELECT member, user FROM players WHERE user = $1 AND member <> $2", user, member);
        call.Db.Execute("INSERT OR REPLACE INTO players (user, member) VALUES ($1, $2)", user, member);
    }

    /// <param name="transaction">Id of the registered purchase; empty if the game didn't register one.</param>
    /// <returns>False if the items of this purchase were already sent by <see cref="DeliverUnclaimed"/>.</returns>
    public bool Deliver(Call call, StoreItem item, Payment payment, string transaction)
    {
        if (!GetPlatformMembers(call).DefaultIfEmpty().Any(member => platform.IsPaid(payment.Receipt, payment.PayId, payment.ProductId, member)))
            throw new CallException(ErrorCode.PurchaseRecoverFailed, CallException.TitleAction);
        if (call.Db.Execute("INSERT OR IGNORE INTO receipts (receipt, purchase, user, granted) VALUES ($1, $2, $3, $4)",
            payment.Receipt, transaction, call.User, call.Now) == 0)
        {
            var (purchase, user) = call.Db.Query("SELECT purchase, user FROM receipts WHERE receipt = $1",
                static row => (row.GetString(0), row.GetInt64(1)), payment.Receipt).Single();
            if (user == call.User && (purchase == transaction || purchase.Length == 0))
                return purchase == transaction; // true if an earlier attempt has sent the items, false if DeliverUnclaimed has
            throw new CallException(ErrorCode.PurchaseRecoverFailed, CallException.TitleAction);
        }
        GiftService.SendGift(call, call.User, new UserGift
        {
            Message = item.Item == UserGift.HiddenItem ? item.Id : item.Name,
            Item = item.Item,
            PaidDiaAmount = item.Paid_dia_amount,
            PaidRubyAmount = item.Paid_ruby_amount,
            PaidStoneAmount = item.Paid_stone_amount,
            FreeDiaAmount = item.Free_dia_amount,
            FreeRubyAmount = item.Free_ruby_amount,
            FreeStoneAmount = item.Free_stone_amount,
        });
        return true;
    }

    /// <summary>Grants paid purchases that the game couldn't complete because it was closed or offline.</summary>
    public void DeliverUnclaimed(Call call)
    {
        foreach (var member in GetPlatformMembers(call))
            foreach (var payment in platform.GetUnclaimedPayments(member))
                if (StoreItem.FindByProduct(payment.ProductId) is { } item && IsBuyer(call, member, item, payment))
                    Deliver(call, item, payment, transaction: "");
    }

    /// <summary>
    /// Whether the payment belongs to the caller. Several users can share a platform member: the buyer is the user who last
    /// registered a purchase of this item before the payment.
    /// </summary>
    private static bool IsBuyer(Call call, long member, StoreItem item, Payment payment) => call.Db.Value<long>(
        "SELECT user FROM purchases WHERE shop_item = $1 AND registered <= $2 " +
        "AND user IN (SELECT user FROM players WHERE member = $3 UNION SELECT user FROM former_members WHERE member = $3) ORDER BY registered DESC LIMIT 1",
        item.Id, payment.Time, member) is var buyer && (buyer == 0 || buyer == call.User);

    /// <summary>Returns the user's current and previous platform members.</summary>
    private static List<long> GetPlatformMembers(Call call) => call.Db.Query(
        "SELECT member FROM players WHERE user = $1 UNION SELECT member FROM former_members WHERE user = $1", static row => row.GetInt64(0), call.User);
}
