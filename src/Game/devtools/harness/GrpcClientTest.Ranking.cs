using System.Text;
using Qel.Common.Network;

namespace Qel.Common;

/// <summary>Tests the ranking, and two system calls that the game doesn't use.</summary>
public sealed partial class GrpcClientTest
{
    private const string Season = "boss_season_1";
    private const string Grade = "boss_1";
    private const long Score = 300;

    public async Task UpdateRankGradeAsync()
    {
        var answer = RequireAnswer(await QelHelper.RankUpdateGradeAsync(Season, Grade));
        popupManager.ShowPopup(answer.isSuccess ? "UpdateGrade Success" : answer.failReason, answer.isSuccess ? "UpdateGrade" : "UpdateGrade Fail");
    }

    public async Task RankListAsync()
    {
        var list = RequireAnswer(await QelHelper.RankListAsync(Season, Grade));
        var text = new StringBuilder($"myRank : {list.MyRank}[{list.MyScore}]");
        foreach (var row in list.RankingInfos)
            text.Append($"\nprofile : {row.Profile} Rank : {row.Rank}[{row.Score}]");
        popupManager.ShowPopup(text.ToString(), "List");
    }

    public async Task GetGradeAsync() => popupManager.ShowPopup(FormatMessage(await QelHelper.RankGetGradeAsync(Season)), "GetGrade");

    public async Task RankUpdateAsync()
    {
        var answer = RequireAnswer(await QelHelper.RankUpdateAsync(Season, QelHelper.RankAddType.AddSum, Score, "sampleUser", true));
        popupManager.ShowPopup(answer.isSuccess ? "RankUpdate Success" : answer.failReason, answer.isSuccess ? "Update" : "Update Fail");
    }

    public Task TestSystemGetMetadata() => ShowResponse(static async () => (await Api.System.GetMetadataAsync()).Response);

    public Task TestCheckAppData() => ShowResponse(static async () => (await Api.System.CheckAppAsync()).Response);

    private static T RequireAnswer<T>(T? answer) where T : class => answer ?? throw new InvalidOperationException("The ranking service did not respond.");
}
