using System.Text;
using System.Text.Json;
using Qel.Master.Crypto;
using Qel.Master.Network;

namespace Qel.Master;

/// <summary>
/// Downloads the game server's master files, keeps local copies up to date, and holds the JSON of every file in memory.
/// </summary>
public abstract partial class MasterManagerBase<T> where T : MasterManagerBase<T>, new()
{
    private const float MaxRetryDelay = 30f;

    private static readonly Dictionary<string, string> MasterDataStorage = [];
    private static T? _instance;

    private readonly DownloadMasterFileInfoCollection _downloadedMasterFileInfos = new();
    private string _masterVersion = "";
    private bool _isInitializeMaster;
    private bool _isSuccessMasterUpdate;

    public static T Instance => _instance ??= new T();

    /// <summary>Whether the last update succeeded. False while an update is running.</summary>
    public static bool IsSuccessMasterUpdate => Instance._isSuccessMasterUpdate;

    /// <summary>Version of the last successful update; empty before the first one.</summary>
    public static string MasterVersion => Instance._masterVersion;

    protected virtual int MaxParallelDownloadCount => 4;

    protected virtual IFileDownloader MasterFileDownloader { get; } = new FileDownloader();

    public static void DestroyInstance() => _instance = null;

    public static Task<MasterDownloadInfo> GetMasterDownloadInfoAsync(CancellationToken ct) => Instance._GetMasterDownloadInfoAsync(ct);

    public static Task UpdateMasterAsync(CancellationToken ct) => Instance._UpdateMasterAsync(null, ct);

    /// <summary>Updates the master files from a list that <see cref="GetMasterDownloadInfoAsync"/> has returned.</summary>
    public static Task UpdateMasterAsync(MasterDownloadInfo masterDownloadInfo, CancellationToken ct) => Instance._UpdateMasterAsync(masterDownloadInfo, ct);

    public static string GetMasterDataJson(string tableName) => MasterDataStorage[tableName];

    public static void DeleteAllMasterFile() => Instance._DeleteAllMasterFile();

    protected abstract Task<MasterInfo> GetMasterInfoAsync(CancellationToken ct);

    /// <summary>
    /// Override this to process the master files. Called after the first update and each update that downloaded files.
    /// </summary>
    protected virtual void _InitializeMaster() { }

    /// <summary>
    /// Called before each download attempt. <see cref="OnEndMasterFilesDownloadAsync"/> is called after it, even if it failed.
    /// </summary>
    protected virtual Task OnStartMasterFilesDownloadAsync(CancellationToken ct) => Task.CompletedTask;

    protected virtual Task OnEndMasterFilesDownloadAsync(CancellationToken ct) => Task.CompletedTask;

    protected virtual void OnProgressMasterFilesDownload(long totalDownloadSize, long downloadedBytes) { }

    protected virtual Task OnSuccessUpdateMasterAsync(CancellationToken ct) => Task.CompletedTask;

    /// <summary>Decides how to continue after failed downloads. Retries are delayed with exponential backoff.</summary>
    protected virtual Task<ErrorHandlerResult> MasterFilesDownloadErrorHandlerAsync(
        IReadOnlyList<FileDownloadError> errors, int retryCount, CancellationToken ct) => Task.FromResult(ErrorHandlerResult.Abort);

    private async Task<MasterDownloadInfo> _GetMasterDownloadInfoAsync(CancellationToken ct)
    {
        var masterInfo = await GetMasterInfoAsync(ct);
        var (targets, downloaded) = GetDownloadTargets(masterInfo);
        return new MasterDownloadInfo(masterInfo, targets, downloaded);
    }

    /// <summary>Returns null on success, otherwise the errors of the files that are still missing.</summary>
    private async Task<List<FileDownloadError>?> _UpdateMasterAsync(MasterDownloadInfo? downloadInfo, CancellationToken ct)
    {
        _isSuccessMasterUpdate = false;
        downloadInfo ??= await _GetMasterDownloadInfoAsync(ct);
        var version = downloadInfo.MasterInfo.Version;

        // Download unreadable local copies again, even if their size is right.
        var targets = downloadInfo.DownloadTargets.ToList();
        targets.AddRange(downloadInfo.Downloaded.Where(static file => !TryLoadLocalCopy(file, isNewDownload: false)));
        if (targets.Count == 0)
            Logger.Log("MasterManager", "No need to update master");
        else
        {
            targets.ForEach(DeleteMasterFile);
            var errors = await MasterFilesDownloadAsync(targets, ct);
            if (errors is not null)
            {
                Logger.Log("MasterManager", $"Fail update master. version[ {version} ]");
                return errors;
            }
        }
        _downloadedMasterFileInfos.AddOrUpdate(downloadInfo.Downloaded);
        _downloadedMasterFileInfos.AddOrUpdate(targets);
        InitializeMaster(forceInitialize: targets.Count > 0);
        Logger.Log("MasterManager", $"Success update master. version[ {version} ]");
        _masterVersion = version;
        _isSuccessMasterUpdate = true;
        await OnSuccessUpdateMasterAsync(ct);
        return null;
    }

    private void InitializeMaster(bool forceInitialize)
    {
        if (_isInitializeMaster && !forceInitialize)
            return;
        _InitializeMaster();
        _isInitializeMaster = true;
    }

    private async Task<List<FileDownloadError>?> MasterFilesDownloadAsync(IReadOnlyList<DownloadMasterFileInfo> targets, CancellationToken ct)
    {
        var total = targets.Sum(static it => it.MasterFileInfo.FileSize);
        var downloaded = new Dictionary<string, long>();
        void Progress(string url, long bytes, float progress)
        {
            downloaded[url] = bytes;
            OnProgressMasterFilesDownload(total, downloaded.Values.Sum());
        }

        var remaining = targets;
        for (var retryCount = 0; ; retryCount++)
        {
            var errors = new List<FileDownloadError>();
            var failed = new List<DownloadMasterFileInfo>();
            try
            {
                await OnStartMasterFilesDownloadAsync(ct);
                foreach (var batch in remaining.Chunk(MaxParallelDownloadCount))
                {
                    var results = await Task.WhenAll(batch.Select(file => MasterFileDownloadAsync(file, Progress, ct)));
                    for (var i = 0; i < batch.Length; i++)
                        if (results[i] is { } error)
                        {
                            errors.Add(error);
                            failed.Add(batch[i]);
                        }
                }
            }
            finally
            {
                await OnEndMasterFilesDownloadAsync(ct);
            }
            if (failed.Count == 0)
                return null;
            switch (await MasterFilesDownloadErrorHandlerAsync(errors, retryCount, ct))
            {
                case ErrorHandlerResult.Retry:
                    remaining = failed;
                    await Async.RealDelay(MathF.Min(MathF.Pow(2, retryCount), MaxRetryDelay), ct);
                    break;
                case ErrorHandlerResult.Complete:
                    return errors;
                default:
                    throw new MasterManagerException("UpdateMasterAsync Abort.");
            }
        }
    }

    /// <summary>
    /// Loads the local copy of a master file into memory. Fails if the file was damaged or changed since its download.
    /// </summary>
    private static bool TryLoadLocalCopy(DownloadMasterFileInfo file, bool isNewDownload)
    {
        try
        {
            var bytes = File.ReadAllBytes(file.SaveFilePath);
            var (key, checksum) = ("MasterFile_" + file.ConsolidationMasterName, Convert.ToHexString(MD5.Hash(bytes, 0, bytes.Length)));
            if (isNewDownload)
                Preferences.SetText(key, checksum);
            else if (Preferences.GetText(key, checksum) != checksum)
                throw new InvalidDataException($"The checksum of {file.SaveFilePath} has changed since the download.");
            else
                JsonDocument.Parse(bytes).Dispose();
            MasterDataStorage[file.ConsolidationMasterName] = Encoding.UTF8.GetString(bytes);
            return true;
        }
        catch (Exception error) when (error is IOException or InvalidDataException or UnauthorizedAccessException or JsonException)
        {
            Logger.LogError("MasterManager", "Error downloading or parsing JSON: " + error.Message);
            return false;
        }
    }
}
