using Emberwatch.Engine;
using Qels.Common.Proto.Api;
using Qels.Common.Proto.Transaction;

namespace HVT;

/// <summary>A game server that forgets everything with the process: for battles that are only tried out or measured.</summary>
public sealed class MemoryServer : IPlayerServer
{
    private readonly List<UserGift> _received = [];

    /// <summary>The stored texts by name.</summary>
    public Dictionary<string, string> Documents { get; } = [];

    public long Gems { get; set; }

    public List<UserGift> Gifts { get; } = [];

    public Task<bool> LogIn() => Task.FromResult(true);

    public string GetMasterDataJson(string name) => Assets.Text("Master/" + name) ?? throw new FileNotFoundException($"There is no master file \"{name}\".");

    public Task<LoadMainCategoryResponse?> Load(IEnumerable<string> documents) => Answer(new LoadMainCategoryResponse
    {
        LoadDataInfos = { documents.Where(Documents.ContainsKey).Select(name => new LoadDataInfo { MainCategory = name, Data = Documents[name] }) },
    });

    public Task<SaveResponse?> Save(SaveRequest documents)
    {
        foreach (var document in documents.SaveRequestDatas)
            Documents[document.MainCategory] = document.Data;
        return Answer(new SaveResponse());
    }

    public Task<LoadMoneyResponse?> LoadMoney() => Answer(new LoadMoneyResponse { FreeDiaAmount = Gems });

    public Task<UpdateMoneyResponse?> ChangeMoney(long gems)
    {
        Gems = Math.Max(Gems + gems, 0);
        return Answer(new UpdateMoneyResponse());
    }

    public Task<GiftListResponse?> ListGifts() => Answer(new GiftListResponse { Gifts = { Gifts } });

    public Task<GiftReceiveResponse?> ReceiveGift(string id)
    {
        if (Gifts.Find(gift => gift.GiftId == id) is not { } gift)
            return Task.FromResult<GiftReceiveResponse?>(null);
        Gifts.Remove(gift);
        _received.Add(gift);
        Gems += gift.FreeDiaAmount + gift.PaidDiaAmount;
        return Answer(new GiftReceiveResponse());
    }

    public Task<GiftHistoryListResponse?> ListReceivedGifts() =>
        Answer(new GiftHistoryListResponse { Gifts = { _received.Select(static gift => new UserGiftHistory { GiftId = gift.GiftId }) } });

    private static Task<T?> Answer<T>(T reply) where T : class => Task.FromResult<T?>(reply);
}
