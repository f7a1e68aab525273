using Qels.Common.Proto.Api;

namespace HVT;

/// <summary>
/// The calls to the game server for saves, gifts and rankings. A call returns null if there was no response. The player has then
/// already seen an error message, and the server may still have processed the call.
/// </summary>
public interface IPlayerServer
{
    /// <summary>Connects to the services, and creates an account if there is none.</summary>
    Task Connect();

    /// <summary>Returns false if the login failed.</summary>
    Task<bool> LogIn();

    /// <summary>The JSON of a master file. Available after the login.</summary>
    string GetMasterDataJson(string name);

    Task<LoadMainCategoryResponse?> Load(IEnumerable<string> documentNames);

    /// <summary>Saves the documents atomically: all or none.</summary>
    Task<SaveResponse?> Save(SaveRequest documents);

    Task<LoadMoneyResponse?> LoadMoney();

    /// <param name="change">The change of the premium currency; negative to spend it.</param>
    Task<UpdateMoneyResponse?> ChangeMoney(long change);

    /// <summary>The gifts that the player hasn't claimed yet, newest first.</summary>
    Task<GiftListResponse?> ListGifts();

    Task<GiftReceiveResponse?> ReceiveGift(string id);

    Task<GiftHistoryListResponse?> ListReceivedGifts();

    /// <summary>The ranking of one league in a season, including the player's own rank.</summary>
    /// <param name="isQuiet">Don't show errors to the player, who isn't waiting for the response. This applies to the methods
    /// below, too.</param>
    Task<ListResponse?> ListRanks(string season, string grade, bool isQuiet, CancellationToken ct);

    Task<UpdateResponse?> UpdateRank(UpdateRequest score, bool isQuiet, CancellationToken ct);

    /// <summary>The player's league in a season; empty if there is none yet.</summary>
    Task<GetGradeResponse?> GetGrade(string season, bool isQuiet, CancellationToken ct);

    Task<UpdateGradeResponse?> UpdateGrade(string season, string grade, bool isQuiet, CancellationToken ct);
}
