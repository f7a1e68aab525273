using System.Text;
using Qel.Common.Network;

namespace Qel.Common;

/// <summary>Tests the server's ranking, metadata and app check.</summary>
public sealed partial class GrpcClientTest
{
    private const string Season = "boss_season_1";
    private const string Grade = "boss_1";
    private const long Score = 300;

    public async Task UpdateRankGradeAsync()
    {
        var response = RequireResponse(await QelHelper.RankUpdateGradeAsync(Season, Grade));
        popupManager.ShowPopup(response.isSuccess ? "UpdateGrade Success" : response.failReason, response.isSuccess ? "UpdateGrade" : "UpdateGrade Fail");
    }

    public async Task RankListAsync()
    {
        var list = RequireResponse(await QelHelper.RankListAsync(Season, Grade));
        var text = new StringBuilder($"myRank : {list.MyRank}[{list.MyScore}]");
        foreach (var row in list.RankingInfos)
            text.Append($"\nprofile : {row.Profile} Rank : {row.Rank}[{row.Score}]");
        popupManager.ShowPopup(text.ToString(), "List");
    }

    public async Task GetGradeAsync() => popupManager.ShowPopup(FormatMessage(await QelHelper.RankGetGradeAsync(Season)), "GetGrade");

    public async Task RankUpdateAsync()
    {
        var response = RequireResponse(await QelHelper.RankUpdateAsync(Season, QelHelper.RankAddType.AddSum, Score, "sampleUser", true));
        popupManager.ShowPopup(response.isSuccess ? "RankUpdate Success" : response.failReason, response.isSuccess ? "Update" : "Update Fail");
    }

    public Task TestSystemGetMetadata() => ShowResponse(static async () => (await Api.System.GetMetadataAsync()).Response);

    public Task TestCheckAppData() => ShowResponse(static async () => (await Api.System.CheckAppAsync()).Response);

    private static T RequireResponse<T>(T? response) where T : class => response ?? throw new InvalidOperationException("The ranking service did not respond.");
}
