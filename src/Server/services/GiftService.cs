/*
 * Serves a player's mailbox, kept in the gifts table, where a null received time marks a gift as
 * unclaimed. List first lets season rewards and undelivered purchases add their gifts, then reads
 * the mailbox, so new ones appear in the same reply. Receive marks gifts as received and credits
 * their currency to a wallet that is saved once, after the loop. SeasonRewards and
 * PurchaseDelivery add their gifts through SendGift.
 */
using Emberwatch.Server.Calls;
using Google.Protobuf.WellKnownTypes;
using Grpc.Core;
using Microsoft.Data.Sqlite;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Server.Services;

internal sealed class GiftService(SeasonRewards rewards, PurchaseDelivery purchaseDelivery) : Gift.GiftBase
{
    /// <summary>
    /// Ends with a comma because each query appends an eleventh column: expires for unclaimed
    /// gifts, received for the history. ReadGift reads by position, so the order here must match
    /// its indexes 0 to 9, with the appended column at 10.
    /// </summary>
    private const string Columns = "id, message, free_stone, paid_stone, free_ruby, paid_ruby, free_dia, paid_dia, item, posted, ";

    /// <summary>Returns all gifts at once: the game never requests a second page, and drops gifts that aren't listed.</summary>
    public override Task<GiftListResponse> List(GiftListRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        // Both calls insert into gifts, so they must run before the query; otherwise their gifts
        // would be missing from this reply.
        rewards.SendRewards(call);
        purchaseDelivery.DeliverUnclaimed(call);
        var gifts = GetUnclaimedGifts(call);
        // Gifts that never expire come last.
        Func<UserGift, long> order = request.SortType == GiftSortType.LimitDatetime
            ? static gift => gift.LimitTime == 0 ? long.MaxValue : gift.LimitTime
            : static gift => gift.PostedTime;
        return Task.FromResult(new GiftListResponse
        {
            Gifts = { request.Desc ? gifts.OrderByDescending(order) : gifts.OrderBy(order) },
            Count = gifts.Count,
        });
    }

    /// <summary>
    /// Claims gifts. Must fail if none of them can be claimed: after a success, the game gives the player the items of the
    /// mail.
    /// </summary>
    public override Task<GiftReceiveResponse> Receive(GiftReceiveRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        var unclaimedGifts = GetUnclaimedGifts(call).ToDictionary(static gift => gift.GiftId);
        var wallet = Wallet.Load(call);
        var reply = new GiftReceiveResponse();
        foreach (var id in request.GiftIds)
        {
            // Removing a gift when it is first seen makes a repeated id count once: with a and b
            // unclaimed, the ids a, a, b credit a and b one time each. Ids that are expired,
            // already received or another player's aren't in the dictionary and are skipped
            // without failing the rest.
            if (!unclaimedGifts.Remove(id, out var gift))
                continue;
            call.Db.Execute("UPDATE gifts SET received = $2 WHERE id = $1", id, call.Now);
            wallet.ChangeBalance(CurrencyKind.Stone, true, gift.PaidStoneAmount);
            wallet.ChangeBalance(CurrencyKind.Stone, false, gift.FreeStoneAmount);
            wallet.ChangeBalance(CurrencyKind.Ruby, true, gift.PaidRubyAmount);
            wallet.ChangeBalance(CurrencyKind.Ruby, false, gift.FreeRubyAmount);
            wallet.ChangeBalance(CurrencyKind.Dia, true, gift.PaidDiaAmount);
            wallet.ChangeBalance(CurrencyKind.Dia, false, gift.FreeDiaAmount);
            reply.ReceivedGiftIds.Add(id);
            if (gift.Item.Length > 0)
                reply.Items.Add(gift.Item);
        }
        // With no received gift, no row was updated above and the wallet isn't saved. A request
        // without ids passes as a success.
        if (reply.ReceivedGiftIds.Count == 0 && request.GiftIds.Count > 0)
            throw new CallException(ErrorCode.ConditionInvalid, CallException.TitleAction);
        wallet.Save();
        reply.HasUnreceivedGift = unclaimedGifts.Count > 0;
        return Task.FromResult(wallet.WriteChangesTo(reply, GiftReceiveResponse.PaidStoneAmountFieldNumber));
    }

    /// <summary>
    /// Converts by writing a UserGift to bytes and parsing them as UserGiftHistory, which works as
    /// long as both messages agree on field numbers and types. The time of receipt travels in the
    /// field number of LimitTime.
    /// </summary>
    public override Task<GiftHistoryListResponse> ListHistory(Empty request, ServerCallContext context)
    {
        var call = context.GetCall();
        return Task.FromResult(new GiftHistoryListResponse
        {
            Gifts =
            {
                call.Db.Query($"SELECT {Columns} received FROM gifts WHERE user = $1 AND received IS NOT NULL ORDER BY received DESC",
                    static row => UserGiftHistory.Parser.ParseFrom(Google.Protobuf.MessageExtensions.ToByteArray(ReadGift(row))), call.User),
            },
        });
    }

    /// <summary>Adds a gift to a player's mailbox.</summary>
    public static void SendGift(Call call, long user, UserGift gift) => call.Db.Execute(
        "INSERT INTO gifts (id, user, message, item, paid_stone, free_stone, paid_ruby, free_ruby, paid_dia, free_dia, posted, expires) " +
        "VALUES ($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11, $12)",
        Guid.NewGuid().ToString("N"), user, gift.Message, gift.Item, gift.PaidStoneAmount, gift.FreeStoneAmount, gift.PaidRubyAmount,
        gift.FreeRubyAmount, gift.PaidDiaAmount, gift.FreeDiaAmount, call.Now, gift.LimitTime);

    /// <summary>
    /// An expiry of 0 means no limit. The limit itself is excluded: a gift that expires at 1000 is
    /// gone when the time is 1000.
    /// </summary>
    private static List<UserGift> GetUnclaimedGifts(Call call) => call.Db.Query(
        $"SELECT {Columns} expires FROM gifts WHERE user = $1 AND received IS NULL AND (expires = 0 OR expires > $2)", ReadGift, call.User, call.Now);

    /// <summary>Reads a gift from a row. Also used for received gifts, where LimitTime is the time of receipt.</summary>
    private static UserGift ReadGift(SqliteDataReader row) => new()
    {
        GiftId = row.GetString(0),
        Message = row.GetString(1),
        FreeStoneAmount = row.GetInt64(2),
        PaidStoneAmount = row.GetInt64(3),
        FreeRubyAmount = row.GetInt64(4),
        PaidRubyAmount = row.GetInt64(5),
        FreeDiaAmount = row.GetInt64(6),
        PaidDiaAmount = row.GetInt64(7),
        Item = row.GetString(8),
        PostedTime = row.GetInt64(9),
        LimitTime = row.GetInt64(10),
    };
}
