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
    public Dictionary<string, (string Grade, long Score, string Profile)> Ranks { get; } = [];

    /// <summary>The other players of a league. They are the same in all leagues.</summary>
    public List<RankingInfo> Rivals { get; } = [];

    public Task Connect() => Task.CompletedTask;

    public Task<bool> LogIn() => Task.FromResult(true);

    public string GetMasterDataJson(string name) => Assets.ReadText("Master/" + name) ?? throw new FileNotFoundException($"There is no master file \"{name}\".");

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
        _receivedGifts.Add(gift);
        Gems += gift.FreeDiaAmount + gift.PaidDiaAmount;
        return Answer(new GiftReceiveResponse());
    }

    public Task<GiftHistoryListResponse?> ListReceivedGifts() =>
        Answer(new GiftHistoryListResponse { Gifts = { _receivedGifts.Select(static gift => new UserGiftHistory { GiftId = gift.GiftId }) } });

    public Task<ListResponse?> ListRanks(string season, string grade, bool isQuiet, CancellationToken ct)
    {
        var mine = Ranks.GetValueOrDefault(season);
        var players = Rivals.Select(static it => (it.Score, it.Profile)).ToList();
        if (mine.Score > 0)
            players.Add((mine.Score, mine.Profile));
        var reply = new ListResponse { MyScore = mine.Score, GradeUserCount = { new GradeUserCount { GradeID = grade, UserCount = players.Count } } };
        foreach (var (score, profile) in players.OrderByDescending(static it => it.Score))
            reply.RankingInfos.Add(new RankingInfo { Rank = reply.RankingInfos.Count + 1, Score = score, Profile = profile });
        reply.MyRank = mine.Score > 0 ? 1 + players.Count(it => it.Score > mine.Score) : 0;
        return Answer(reply);
    }

    public Task<UpdateResponse?> UpdateRank(UpdateRequest score, bool isQuiet, CancellationToken ct)
    {
        if (!Ranks.TryGetValue(score.Season, out var mine))
            return Answer(new UpdateResponse { ResultCode = (int)RankResultType.Unregistered });
        if (score.Score >= mine.Score)
            Ranks[score.Season] = (mine.Grade, score.Score, score.Profile);
        return Answer(new UpdateResponse { ResultCode = (int)RankResultType.Success });
    }

    public Task<GetGradeResponse?> GetGrade(string season, bool isQuiet, CancellationToken ct) =>
        Answer(new GetGradeResponse { Grade = Ranks.GetValueOrDefault(season).Grade ?? "" });

    public Task<UpdateGradeResponse?> UpdateGrade(string season, string grade, bool isQuiet, CancellationToken ct) =>
        Answer(new UpdateGradeResponse { ResultCode = (int)(Ranks.TryAdd(season, (grade, 0, "")) ? RankResultType.Success : RankResultType.AlreadyRegistered) });

    private static Task<T?> Answer<T>(T reply) where T : class => Task.FromResult<T?>(reply);
}
