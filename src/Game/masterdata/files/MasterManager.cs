using Qel.Common.Network;
using Qel.Master;

namespace Qel.Common.Master;

/// <summary>Downloads the master files of the game server, such as the shop catalog "shop_item".</summary>
public sealed class MasterManager : MasterManagerBase<MasterManager>
{
    protected override int MaxParallelDownloadCount => 8;

    protected override async Task<MasterInfo> GetMasterInfoAsync(CancellationToken ct)
    {
        var request = await Api.Master.GetAsync(ct);
        var tag = request.Response?.MasterTag ?? throw new MasterManagerException("The game server sent no list of master files.");
        return new MasterInfo(tag.Version, [.. tag.MasterTagPacks.Select(
            static pack => new MasterFileInfo([pack.Type], pack.DownloadUrl, pack.FileSize, pack.CryptoKey))]);
    }

    protected override Task OnSuccessUpdateMasterAsync(CancellationToken ct)
    {
        Api.SetMasterVersion(MasterVersion);
        return Task.CompletedTask;
    }

    /// <summary>Always retries: the game can't run without the master files.</summary>
    protected override Task<ErrorHandlerResult> MasterFilesDownloadErrorHandlerAsync(
        IReadOnlyList<FileDownloadError> errors, int retryCount, CancellationToken ct)
    {
        Logger.LogError("File Download Fail", string.Join('\n', errors.Select(static it => it.error).Distinct().Prepend("Download Failed")));
        return Task.FromResult(ErrorHandlerResult.Retry);
    }
}
