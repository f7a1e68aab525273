using Emberwatch.Server.Calls;
using Emberwatch.Server.Content;
using Qels.Common.Proto;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Server.Services;

/// <summary>Hands out what was paid for in the store: as a gift, and once for each payment, ever.</summary>
internal sealed class Goods(IPlatform platform)
{
    /// <summary>Remembers who of the platform plays as this user; their payments are this user's.</summary>
    public void Know(Call call, long user, string accessToken)
    {
        if (platform.Member(accessToken) is > 0 and var member)
            call.Db.Execute("INSERT OR REPLACE INTO players (user, member) VALUES ($1, $2)", user, member);
    }

    /// <param name="transaction">The purchase that the game had registered; empty when it never told of one.</param>
    public void Deliver(Call call, StoreItem item, Payment payment, string transaction)
    {
        if (!platform.IsPaid(payment.Receipt, payment.PayId, payment.ProductId, Member(call)))
            throw new Refusal(ErrorCode.PurchaseRecoverFailed, Refusal.Title);
        if (call.Db.Execute("INSERT OR IGNORE INTO receipts (receipt, purchase, user, granted) VALUES ($1, $2, $3, $4)",
            payment.Receipt, transaction, call.User, call.Now) == 0)
        {
            var (purchase, user) = call.Db.Query("SELECT purchase, user FROM receipts WHERE receipt = $1",
                static row => (row.GetString(0), row.GetInt64(1)), payment.Receipt).Single();
            if (user == call.User && (purchase == transaction || purchase.Length == 0))
                return; // posted already
            throw new Refusal(ErrorCode.PurchaseRecoverFailed, Refusal.Title);
        }
        GiftService.Post(call, call.User, new UserGift
        {
            Message = item.NameIn(call.Language),
            Item = item.Item,
            PaidDiaAmount = item.Paid_dia_amount,
            PaidRubyAmount = item.Paid_ruby_amount,
            PaidStoneAmount = item.Paid_stone_amount,
            FreeDiaAmount = item.Free_dia_amount,
            FreeRubyAmount = item.Free_ruby_amount,
            FreeStoneAmount = item.Free_stone_amount,
        });
    }

    /// <summary>What was paid for when the game ended, or could not reach this server.</summary>
    public void DeliverUnclaimed(Call call)
    {
        if (Member(call) is > 0 and var member)
            foreach (var payment in platform.Unclaimed(member))
                if (StoreItem.ByProduct(payment.ProductId) is { } item)
                    Deliver(call, item, payment, transaction: "");
    }

    private static long Member(Call call) => call.Db.Value<long>("SELECT member FROM players WHERE user = $1", call.User);
}
