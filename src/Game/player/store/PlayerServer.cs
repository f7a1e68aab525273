/*
 * Forwards calls to the server API and reduces each save, money, gift or rank reply to its
 * response, or null if the call was aborted. Connecting, logging in and reading master data bypass
 * GetResponseOrNull, so their exceptions reach the caller. The class keeps no state; QelDatabase
 * decides what a null means for the save.
 */
using Qel.Common.Master;
using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;

namespace HVT;

/// <summary>Sends the calls to the game server.</summary>
public sealed class PlayerServer : IPlayerServer
{
    public Task Connect() => SignIn.ConnectAsync();

    public Task<bool> LogIn() => SignIn.LogInAsync();

    public string GetMasterDataJson(string name) => MasterManager.GetMasterDataJson(name);

    public Task<LoadMainCategoryResponse?> Load(IEnumerable<string> documentNames) => GetResponseOrNull(Api.Data.LoadMainCategoryAsync(documentNames));

    public Task<SaveResponse?> Save(SaveRequest documents) => GetResponseOrNull(Api.Data.SaveAsync(documents));

    public Task<LoadMoneyResponse?> LoadMoney() => GetResponseOrNull(Api.Data.LoadMoneyAsync());

    /// <summary>
    /// Takes a signed difference, not the new amount: going from 300 to 270 gems sends -30.
    /// </summary>
    public Task<UpdateMoneyResponse?> ChangeMoney(long change) => GetResponseOrNull(Api.Data.UpdateMoneyAsync(change, 0, 0, ""));

    public Task<GiftListResponse?> ListGifts() => GetResponseOrNull(Api.Gift.ListAsync(GiftSortType.PostedDatetime, desc: true));

    public Task<GiftReceiveResponse?> ReceiveGift(string id) => GetResponseOrNull(Api.Gift.ReceiveAsync([id]));

    public Task<GiftHistoryListResponse?> ListReceivedGifts() => GetResponseOrNull(Api.Gift.ListHistoryAsync());

    public Task<ListResponse?> ListRanks(string season, string grade, bool isQuiet, CancellationToken ct) =>
        GetResponseOrNull(Api.Rank.ListAsync(season, grade, ct, CreateOption(isQuiet)));

    public Task<UpdateResponse?> UpdateRank(UpdateRequest score, bool isQuiet, CancellationToken ct) =>
        GetResponseOrNull(Api.Rank.UpdateAsync(score, ct, CreateOption(isQuiet)));

    public Task<GetGradeResponse?> GetGrade(string season, bool isQuiet, CancellationToken ct) =>
        GetResponseOrNull(Api.Rank.GetGradeAsync(season, ct, CreateOption(isQuiet)));

    public Task<UpdateGradeResponse?> UpdateGrade(string season, string grade, bool isQuiet, CancellationToken ct) =>
        GetResponseOrNull(Api.Rank.UpdateGradeAsync(season, grade, ct, CreateOption(isQuiet)));

    /// <summary>
    /// Quiet only disables the API's error handler; an aborted call still gives null.
    /// </summary>
    private static ApiCallOption CreateOption(bool isQuiet) => new(disableApiErrorHandler: isQuiet);

    private static async Task<TRes?> GetResponseOrNull<TReq, TRes>(Task<IApiRequest<TReq, TRes>> call) where TReq : class where TRes : class
    {
        try
        {
            // The await must stay inside the try, or the catch would miss a failed task. Other
            // exception types still reach the caller.
            return (await call).Response;
        }
        catch (ApiAbortException)
        {
            // Null doesn't prove that the server ignored the request, so QelDatabase rereads the
            // amount after a failed ChangeMoney.
            return null;
        }
    }
}
