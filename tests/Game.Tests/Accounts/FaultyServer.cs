using Emberwatch.Engine;
using Qels.Common.Proto.Api;

namespace Emberwatch.Game.Tests.Accounts;

public enum CallOutcome
{
    Success,

    /// <summary>The call never reaches the server.</summary>
    RequestLost,

    /// <summary>The server handles the call, but the response is lost.</summary>
    ResponseLost,

    /// <summary>The game is closed before the call reaches the server.</summary>
    ClosedBeforeRequest,

    /// <summary>The server handles the call, but the game is closed before the response arrives.</summary>
    ClosedBeforeResponse,
}

/// <summary>Wraps a server to simulate latency, lost calls and a game that is closed during a call.</summary>
public sealed class FaultyServer(IPlayerServer server) : IPlayerServer
{
    /// <summary>Chooses what happens to a call, by its name.</summary>
    public Func<string, CallOutcome> ChooseOutcome { get; set; } = static _ => CallOutcome.Success;

    /// <summary>Frames until a call reaches the server, and again until its response arrives.</summary>
    public int LatencyFrames { get; set; }

    /// <summary>The number of calls that still wait for a response.</summary>
    public int PendingCount { get; private set; }

    /// <summary>Whether the wrapped server is handling a call.</summary>
    public bool IsHandlingCall { get; private set; }

    /// <summary>All calls so far. A save lists the names of its documents.</summary>
    public List<string> Calls { get; } = [];

    public Task Connect() => server.Connect();

    public Task<bool> LogIn() => server.LogIn();

    public string GetMasterDataJson(string name) => server.GetMasterDataJson(name);

    public Task<LoadMainCategoryResponse?> Load(IEnumerable<string> documents) => Call("Load", () => server.Load(documents));

    public Task<SaveResponse?> Save(SaveRequest documents) =>
        Call("Save", () => server.Save(documents), string.Join(' ', documents.SaveRequestDatas.Select(static it => it.MainCategory)));

    public Task<LoadMoneyResponse?> LoadMoney() => Call("LoadMoney", server.LoadMoney);

    public Task<UpdateMoneyResponse?> ChangeMoney(long change) => Call("ChangeMoney", () => server.ChangeMoney(change), change.ToString());

    public Task<GiftListResponse?> ListGifts() => Call("ListGifts", server.ListGifts);

    public Task<GiftReceiveResponse?> ReceiveGift(string id) => Call("ReceiveGift", () => server.ReceiveGift(id));

    public Task<GiftHistoryListResponse?> ListReceivedGifts() => Call("ListReceivedGifts", server.ListReceivedGifts);

    public Task<ListResponse?> ListRanks(string season, string grade, bool isQuiet, CancellationToken ct) =>
        Call("ListRanks", () => server.ListRanks(season, grade, isQuiet, ct));

    public Task<UpdateResponse?> UpdateRank(UpdateRequest score, bool isQuiet, CancellationToken ct) =>
        Call("UpdateRank", () => server.UpdateRank(score, isQuiet, ct), score.Score.ToString());

    public Task<GetGradeResponse?> GetGrade(string season, bool isQuiet, CancellationToken ct) =>
        Call("GetGrade", () => server.GetGrade(season, isQuiet, ct), season);

    public Task<UpdateGradeResponse?> UpdateGrade(string season, string grade, bool isQuiet, CancellationToken ct) =>
        Call("UpdateGrade", () => server.UpdateGrade(season, grade, isQuiet, ct), grade);

    private async Task<T?> Call<T>(string name, Func<Task<T?>> work, string details = "") where T : class
    {
        Calls.Add($"{name} {details}".Trim());
        var outcome = ChooseOutcome(name);
        PendingCount++;
        await SimulateLatency();
        if (outcome == CallOutcome.RequestLost)
        {
            PendingCount--;
            return null;
        }
        if (outcome == CallOutcome.ClosedBeforeRequest)
            await new TaskCompletionSource().Task;
        T? reply;
        try
        {
            IsHandlingCall = true;
            reply = await work();
        }
        finally
        {
            IsHandlingCall = false;
        }
        await SimulateLatency();
        PendingCount--;
        if (outcome == CallOutcome.ClosedBeforeResponse)
            await new TaskCompletionSource().Task;
        return outcome == CallOutcome.Success ? reply : null;
    }

    private async Task SimulateLatency()
    {
        for (var left = LatencyFrames; left > 0; left--)
            await Async.NextFrame();
    }
}
