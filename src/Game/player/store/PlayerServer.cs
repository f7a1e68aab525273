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

    public Task<LoadMainCategoryResponse?> Load(IEnumerable<string> documents) => Answer(Api.Data.LoadMainCategoryAsync(documents));

    public Task<SaveResponse?> Save(SaveRequest documents) => Answer(Api.Data.SaveAsync(documents));

    public Task<LoadMoneyResponse?> LoadMoney() => Answer(Api.Data.LoadMoneyAsync());

    public Task<UpdateMoneyResponse?> ChangeMoney(long gems) => Answer(Api.Data.UpdateMoneyAsync(gems, 0, 0, ""));

    public Task<GiftListResponse?> ListGifts() => Answer(Api.Gift.ListAsync(GiftSortType.PostedDatetime, desc: true));

    public Task<GiftReceiveResponse?> ReceiveGift(string id) => Answer(Api.Gift.ReceiveAsync([id]));

    public Task<GiftHistoryListResponse?> ListReceivedGifts() => Answer(Api.Gift.ListHistoryAsync());

    public Task<ListResponse?> ListRanks(string season, string grade, bool isQuiet, CancellationToken ct) =>
        Answer(Api.Rank.ListAsync(season, grade, ct, Asking(isQuiet)));

    public Task<UpdateResponse?> UpdateRank(UpdateRequest score, bool isQuiet, CancellationToken ct) =>
        Answer(Api.Rank.UpdateAsync(score, ct, Asking(isQuiet)));

    public Task<GetGradeResponse?> GetGrade(string season, bool isQuiet, CancellationToken ct) =>
        Answer(Api.Rank.GetGradeAsync(season, ct, Asking(isQuiet)));

    public Task<UpdateGradeResponse?> UpdateGrade(string season, string grade, bool isQuiet, CancellationToken ct) =>
        Answer(Api.Rank.UpdateGradeAsync(season, grade, ct, Asking(isQuiet)));

    private static ApiCallOption Asking(bool isQuiet) => new(disableApiErrorHandler: isQuiet);

    private static async Task<TRes?> Answer<TReq, TRes>(Task<IApiRequest<TReq, TRes>> call) where TReq : class where TRes : class
    {
        try
        {
            return (await call).Response;
        }
        catch (ApiAbortException)
        {
            return null;
        }
    }
}
