using Qels.Common.Proto.Api;

namespace HVT;

/// <summary>
/// What the player's state asks of the game server. A call that ended without an answer gives null: it may have
/// arrived all the same. Whoever makes the call need not tell the player, who has heard already.
/// </summary>
public interface IPlayerServer
{
    /// <summary>Finds the services and makes sure that there is an account.</summary>
    Task Connect();

    /// <summary>False when nobody was let in.</summary>
    Task<bool> LogIn();

    /// <summary>The text of a file that the server hands out, known after the login.</summary>
    string GetMasterDataJson(string name);

    Task<LoadMainCategoryResponse?> Load(IEnumerable<string> documents);

    /// <summary>All of the documents, or none.</summary>
    Task<SaveResponse?> Save(SaveRequest documents);

    Task<LoadMoneyResponse?> LoadMoney();

    /// <param name="gems">More or less of the premium currency.</param>
    Task<UpdateMoneyResponse?> ChangeMoney(long gems);

    /// <summary>Gifts that wait for the player, the newest first.</summary>
    Task<GiftListResponse?> ListGifts();

    Task<GiftReceiveResponse?> ReceiveGift(string id);

    Task<GiftHistoryListResponse?> ListReceivedGifts();

    /// <summary>One league of a season's ranking, and the player's place in it.</summary>
    /// <param name="isQuiet">Here and below: the player does not wait for the answer, and need not hear when there is none.</param>
    Task<ListResponse?> ListRanks(string season, string grade, bool isQuiet, CancellationToken ct);

    Task<UpdateResponse?> UpdateRank(UpdateRequest score, bool isQuiet, CancellationToken ct);

    /// <summary>The player's league; empty before the first one.</summary>
    Task<GetGradeResponse?> GetGrade(string season, bool isQuiet, CancellationToken ct);

    Task<UpdateGradeResponse?> UpdateGrade(string season, string grade, bool isQuiet, CancellationToken ct);
}
