using Qel.Network;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;

namespace HVT;

public static partial class QelHelper
{
    /// <summary>How a new score is combined with the stored one.</summary>
    public enum RankAddType
    {
        /// <summary>Keeps the higher of the two scores. Despite the name, doesn't add them.</summary>
        Add = 1,
        AddForce = 2,
        AddSum = 3,
    }

    /// <summary>Whether the server accepted an update, and if not, why.</summary>
    public sealed record ResponseAction(bool isSuccess, string failReason);

    /// <summary>The ranking of one league in a season. All ranking requests return null if the server didn't answer.</summary>
    /// <param name="isQuiet">For calls in the background: errors aren't shown to the player.</param>
    public static Task<ListResponse?> RankListAsync(string season, string grade, CancellationToken cancel = default, bool isQuiet = false) =>
        TryCallAsync(nameof(RankListAsync), () => ServerManager.Server.ListRanks(season, grade, isQuiet, cancel));

    public static Task<GetGradeResponse?> RankGetGradeAsync(string season, CancellationToken cancel = default, bool isQuiet = false) =>
        TryCallAsync(nameof(RankGetGradeAsync), () => ServerManager.Server.GetGrade(season, isQuiet, cancel));

    public static Task<ResponseAction?> RankUpdateAsync(
        string season, RankAddType addType, long score, string profile, bool useTicket, CancellationToken cancel = default, bool isQuiet = false) => TryCallAsync(nameof(RankUpdateAsync), async () =>
    {
        var request = new UpdateRequest { Season = season, AddType = (int)addType, Score = score, Profile = profile, UseTicket = useTicket };
        return ToResponseAction((await ServerManager.Server.UpdateRank(request, isQuiet, cancel))?.ResultCode);
    });

    public static Task<ResponseAction?> RankUpdateGradeAsync(string season, string grade, CancellationToken cancel = default, bool isQuiet = false) =>
        TryCallAsync(nameof(RankUpdateGradeAsync), async () => ToResponseAction((await ServerManager.Server.UpdateGrade(season, grade, isQuiet, cancel))?.ResultCode));

    private static ResponseAction? ToResponseAction(int? resultCode)
    {
        var result = (RankResultType)(resultCode ?? throw new ApiAbortException("The server did not answer."));
        var hasReason = result is > RankResultType.Success and <= RankResultType.GradeNotFound;
        return new ResponseAction(result == RankResultType.Success, hasReason ? result.ToString() : "");
    }
}
