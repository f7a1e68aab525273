/*
 * Keeps a player's save as independent text slots, identified by user, main category and
 * subcategory, and gives access to the currency balances. Save inserts or overwrites slots, and
 * both load methods leave out slots whose data is empty, so saving an empty string hides a slot.
 * The money methods work on a Wallet: they load it, apply the changes, save it and then report
 * them.
 */
using Emberwatch.Server.Calls;
using Google.Protobuf.WellKnownTypes;
using Grpc.Core;
using Microsoft.Data.Sqlite;
using Qels.Common.Proto.Api;

namespace Emberwatch.Server.Services;

/// <summary>Stores the player's save, divided into slots, and the currency balances.</summary>
internal sealed class PlayerDataService : Data.DataBase
{
    // Max. number of saved slots in a response, as specified in the .proto file. The others can be left out, because clients
    // ignore this list.
    private const int MaxReportedSlots = 5;

    public override Task<SaveResponse> Save(SaveRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        var reply = new SaveResponse { SaveTime = call.Now };
        foreach (var slot in request.SaveRequestDatas)
        {
            // Slots that aren't in the request keep their data. If a slot occurs twice in one
            // request, the later entry overwrites the earlier one.
            call.Db.Execute(
                "INSERT INTO slots (user, main, sub, data, saved) VALUES ($1, $2, $3, $4, $5) " +
                "ON CONFLICT (user, main, sub) DO UPDATE SET data = excluded.data, saved = excluded.saved",
                call.User, slot.MainCategory, slot.SubCategory, slot.Data, call.Now);
            // Limits the reply and not the saving: of 7 slots, 7 are stored and the first 5 are
            // reported.
            if (reply.SaveResponseDatas.Count < MaxReportedSlots)
                reply.SaveResponseDatas.Add(new SaveResponseData { MainCategory = slot.MainCategory, SubCategory = slot.SubCategory });
        }
        return Task.FromResult(reply);
    }

    public override Task<LoadResponse> Load(LoadRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        // At most one row can match, since Save's conflict rule keeps these three columns unique.
        // Without a match, LoadDataInfo stays unset rather than holding an empty slot.
        var slots = call.Db.Query("SELECT main, sub, data, saved FROM slots WHERE user = $1 AND main = $2 AND sub = $3 AND data <> ''",
            ReadSlot, call.User, request.MainCategory, request.SubCategory);
        return Task.FromResult(new LoadResponse { LoadDataInfo = slots.FirstOrDefault() });
    }

    /// <summary>Returns the requested categories only: the game fails if it receives any others.</summary>
    public override Task<LoadMainCategoryResponse> LoadMainCategory(LoadMainCategoryRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        var reply = new LoadMainCategoryResponse();
        // A category that is requested twice would otherwise return its slots twice.
        foreach (var category in request.MainCategory.Distinct())
            reply.LoadDataInfos.AddRange(call.Db.Query(
                "SELECT main, sub, data, saved FROM slots WHERE user = $1 AND main = $2 AND data <> '' ORDER BY sub", ReadSlot, call.User, category));
        return Task.FromResult(reply);
    }

    public override Task<LoadMoneyResponse> LoadMoney(Empty request, ServerCallContext context) =>
        Task.FromResult(Wallet.Load(context.GetCall()).ToLoadMoneyResponse());

    public override Task<UpdateMoneyResponse> UpdateMoney(UpdateMoneyRequest request, ServerCallContext context)
    {
        var wallet = Wallet.Load(context.GetCall());
        // Passes no paid flag, so the division between paid and free currency is left to Wallet.
        // UpdateFreeMoney names the free balance explicitly.
        wallet.Change(CurrencyKind.Stone, request.StoneAmount);
        wallet.Change(CurrencyKind.Ruby, request.RubyAmount);
        wallet.Change(CurrencyKind.Dia, request.DiaAmount);
        // Saves once after the three changes; if one of them throws, this isn't reached.
        wallet.Save();
        return Task.FromResult(wallet.WriteChangesTo(new UpdateMoneyResponse()));
    }

    public override Task<UpdateFreeMoneyResponse> UpdateFreeMoney(UpdateFreeMoneyRequest request, ServerCallContext context)
    {
        var wallet = Wallet.Load(context.GetCall());
        wallet.ChangeBalance(CurrencyKind.Stone, isPaid: false, request.FreeStoneAmount);
        wallet.ChangeBalance(CurrencyKind.Ruby, isPaid: false, request.FreeRubyAmount);
        wallet.ChangeBalance(CurrencyKind.Dia, isPaid: false, request.FreeDiaAmount);
        wallet.Save();
        return Task.FromResult(wallet.WriteChangesTo(new UpdateFreeMoneyResponse(), freeOnly: true));
    }

    /// <summary>
    /// Reads by position, so both load queries must select main, sub, data and saved in this order.
    /// </summary>
    private static LoadDataInfo ReadSlot(SqliteDataReader row) => new()
    {
        MainCategory = row.GetString(0),
        SubCategory = row.GetString(1),
        Data = row.GetString(2),
        SaveTime = row.GetInt64(3),
    };
}
