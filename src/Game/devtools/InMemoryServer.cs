using Qels.Common.Proto;
using Qels.Common.Proto.Api;
using Qels.Common.Proto.Transaction;

namespace HVT;

/// <summary>A game server that keeps all data in memory only. For tests, benchmarks and tools.</summary>
public sealed class InMemoryServer : IPlayerServer
{
    private readonly List<UserGift> _receivedGifts = [];

    /// <summary>Saved JSON documents by name.</summary>
    public Dictionary<string, string> Documents { get; } = [];

    public long Gems { get; set; }

    public List<UserGift> Gifts { get; } = [];

    /// <summary>The player's league and best score, by season.</summary>
    public Dictionary<string, (string Grade, long Score, string Profile)> RankingEntries { get; } = [];

    /// <summary>The other players in the ranking. Every league lists the same ones.</summary>
    public List<RankingInfo> Rivals { get; } = [];

    public Task Connect() => Task.CompletedTask;

    public Task<bool> LogIn() => Task.FromResult(true);

    public string GetMasterDataJson(string name) => Assets.ReadText("Master/" + name) ?? throw new FileNotFoundException($"There is no master file \"{name}\".");

    public Task<LoadMainCategoryResponse?> Load(IEnumerable<string> documentNames) => ToTask(new LoadMainCategoryResponse
    {
        LoadDataInfos = { documentNames.Where(Documents.ContainsKey).Select(name => new LoadDataInfo { MainCategory = name, Data = Documents[name] }) },
    });

    public Task<SaveResponse?> Save(SaveRequest documents)
    {
        foreach (var document in documents.SaveRequestDatas)
            Documents[document.MainCategory] = document.Data;
        return ToTask(new SaveResponse());
    }

    public Task<LoadMoneyResponse?> LoadMoney() => ToTask(new LoadMoneyResponse { FreeDiaAmount = Gems });

    public Task<UpdateMoneyResponse?> ChangeMoney(long change)
    {
        Gems = Math.Max(Gems + change, 0);
        return ToTask(new UpdateMoneyResponse());
    }

    public Task<GiftListResponse?> ListGifts() => ToTask(new GiftListResponse { Gifts = { Gifts } });

    public Task<GiftReceiveResponse?> ReceiveGift(string id)
    {
        if (Gifts.Find(gift => gift.GiftId == id) is not { } gift)
            return Task.FromResult<GiftReceiveResponse?>(null);
        Gifts.Remove(gift);
        _receivedGifts.Add(gift);
        Gems += gift.FreeDiaAmount + gift.PaidDiaAmount;
        return ToTask(new GiftReceiveResponse());
    }

    public Task<GiftHistoryListResponse?> ListReceivedGifts() =>
        ToTask(new GiftHistoryListResponse { Gifts = { _receivedGifts.Select(static gift => new UserGiftHistory { GiftId = gift.GiftId }) } });

    public Task<ListResponse?> ListRanks(string season, string grade, bool isQuiet, CancellationToken ct)
    {
        var myEntry = RankingEntries.GetValueOrDefault(season);
        var players = Rivals.Select(static it => (it.Score, it.Profile)).ToList();
        if (myEntry.Score > 0)
            players.Add((myEntry.Score, myEntry.Profile));
        var reply = new ListResponse { MyScore = myEntry.Score, GradeUserCount = { new GradeUserCount { GradeID = grade, UserCount = players.Count } } };
        foreach (var (score, profile) in players.OrderByDescending(static it => it.Score))
            reply.RankingInfos.Add(new RankingInfo { Rank = reply.RankingInfos.Count + 1, Score = score, Profile = profile });
        reply.MyRank = myEntry.Score > 0 ? 1 + players.Count(it => it.Score > myEntry.Score) : 0;
        return ToTask(reply);
    }

    public Task<UpdateResponse?> UpdateRank(UpdateRequest score, bool isQuiet, CancellationToken ct)
    {
        if (!RankingEntries.TryGetValue(score.Season, out var myEntry))
            return ToTask(new UpdateResponse { ResultCode = (int)RankResultType.Unregistered });
        if (score.Score >= myEntry.Score)
            RankingEntries[score.Season] = (myEntry.Grade, score.Score, score.Profile);
        return ToTask(new UpdateResponse { ResultCode = (int)RankResultType.Success });
    }

    public Task<GetGradeResponse?> GetGrade(string season, bool isQuiet, CancellationToken ct) =>
        ToTask(new GetGradeResponse { Grade = RankingEntries.GetValueOrDefault(season).Grade ?? "" });

    public Task<UpdateGradeResponse?> UpdateGrade(string season, string grade, bool isQuiet, CancellationToken ct) =>
        ToTask(new UpdateGradeResponse { ResultCode = (int)(RankingEntries.TryAdd(season, (grade, 0, "")) ? RankResultType.Success : RankResultType.AlreadyRegistered) });

    private static Task<T?> ToTask<T>(T reply) where T : class => Task.FromResult<T?>(reply);
}
