/*
 * Builds save requests in two steps, an entry for each piece of data and then one request around
 * the entries, and reads or updates currency balances. Building a request sends nothing, while
 * both currency calls contact the server inside TryCallAsync.
 */
using Qel.Common.Network;
using Qels.Common.Proto.Api;

namespace HVT;

/// <summary>Requests for save data, master files and premium currencies.</summary>
public static partial class QelHelper
{
    /// <summary>Balances of the server's currencies, split into purchased and free amounts. The game only uses "dia".</summary>
    public sealed class ServerMoneyData(LoadMoneyResponse reply)
    {
        /// <summary>
        /// Copied once from the reply, so the amounts don't follow later changes on the server.
        /// </summary>
        public long PaidDiaAmount = reply.PaidDiaAmount;
        public long PaidRubyAmount = reply.PaidRubyAmount;
        public long PaidStoneAmount = reply.PaidStoneAmount;
        public long FreeDiaAmount = reply.FreeDiaAmount;
        public long FreeRubyAmount = reply.FreeRubyAmount;
        public long FreeStoneAmount = reply.FreeStoneAmount;
    }

    public static string GetMasterDataJson(string tableName) => ServerManager.Server.GetMasterDataJson(tableName);

    public static SaveRequestData SetSaveRequestData(string maincategory, string subcategory, string data, string description) =>
        new() { MainCategory = maincategory, SubCategory = subcategory, Data = data, Description = description };

    /// <summary>
    /// The inner braces add the entries to the message's own collection, so later additions to the
    /// passed list don't reach the request.
    /// </summary>
    public static SaveRequest CreateSaveRequestData(List<SaveRequestData> saveItemDatas) => new() { SaveRequestDatas = { saveItemDatas } };

    /// <summary>
    /// Passes on Response unchecked, so it may be null, whereas LoadServerMoney requires one
    /// because the ServerMoneyData constructor reads it.
    /// </summary>
    public static Task<UpdateFreeMoneyResponse?> UpdateServerFreeMoney(long freeDia, long freeRuby, long freeStone, string des) =>
        TryCallAsync("UpdateFreeMoneyAsync", async () => (await Api.Data.UpdateFreeMoneyAsync(freeDia, freeRuby, freeStone, des)).Response);

    /// <returns>Null if the server didn't answer.</returns>
    public static Task<ServerMoneyData?> LoadServerMoney(CancellationToken cancel = default) =>
        TryCallAsync("LoadMoneyAsync", async () => (ServerMoneyData?)new ServerMoneyData(await RequireResponseAsync(Api.Data.LoadMoneyAsync(cancel))));
}
