using System.Diagnostics;
using System.Text;
using Qel.Master.Crypto;
using Qel.Master.IO;
using Qel.Master.Network;

namespace Qel.Master;

/// <summary>Downloads the master files and stores local copies of them.</summary>
public abstract partial class MasterManagerBase<T>
{
    private static string MasterFileFolder => Storage.GetPath(MD5.HashHex("master"));

    /// <summary>
    /// Finds the files to download: those without a local copy, or with a copy of the wrong size. When a file changes, it gets
    /// a new URL and counts as a new file.
    /// </summary>
    private (List<DownloadMasterFileInfo> Targets, List<DownloadMasterFileInfo> Downloaded) GetDownloadTargets(MasterInfo masterInfo)
    {
        var (targets, downloaded) = (new List<DownloadMasterFileInfo>(), new List<DownloadMasterFileInfo>());
        foreach (var info in masterInfo.MasterFileInfos)
        {
            var name = CreateConsolidationMasterName(info.TargetMasterNames);
            var file = new DownloadMasterFileInfo(name, CreateMasterFilePath(info), CreateCryptKey(info), info);
            var size = File.Exists(file.SaveFilePath) ? FileUtils.GetFileSize(file.SaveFilePath) : (long?)null;
            if (size is not null && size != info.FileSize)
                Logger.LogWarning("MasterManager", $"Re-download because the file size is different. [ {name} ] masterFileSize:[ {size} ] masterInfo.FileSize:[ {info.FileSize} ]");
            (size == info.FileSize ? downloaded : targets).Add(file);
        }
        return (targets, downloaded);
    }

    private async Task<FileDownloadError?> MasterFileDownloadAsync(DownloadMasterFileInfo file, DownloadProgress progress, CancellationToken ct)
    {
        var (url, expectedSize) = (file.MasterFileInfo.DownloadUrl, file.MasterFileInfo.FileSize);
        var (savePath, tempPath) = (file.SaveFilePath, file.SaveFilePath + ".tmp");
        FileUtils.CreateDirectory(Path.GetDirectoryName(savePath)!);
        FileUtils.FileDelete(tempPath);
        var time = Stopwatch.StartNew();
        if (await MasterFileDownloader.DownloadAsync(url, tempPath, expectedSize, progress, ct) is { } error)
            return Fail(error.ToString(), error);
        var size = FileUtils.GetFileSize(tempPath);
        if (size != expectedSize)
            return Fail($"file size is different. DLSize:[ {size} ] masterTagPack.FileSize:[ {expectedSize} ]", new FileDownloadError(url, "file size is different", false, false));
        if (!FileUtils.FileMove(tempPath, savePath))
            return Fail($"FileMove:[ {tempPath} ] -> [ {savePath} ]", new FileDownloadError(url, "fail download file move", false, false));
        if (!TryLoadLocalCopy(file, isNewDownload: true))
            return Fail("the saved file can't be read", new FileDownloadError(url, "fail read download file", false, false));
        Logger.Log("MasterManager", $"[Download Success] MasterNames:[ {file.ConsolidationMasterName} ] url:[ {url} ] fileSize:[ {size} ] time:[ {time.ElapsedMilliseconds} ms ]");
        return null;

        FileDownloadError Fail(string reason, FileDownloadError error)
        {
            Logger.LogError("MasterManager", $"[Download Fail] MasterNames:[ {file.ConsolidationMasterName} ] {reason}");
            FileUtils.FileDelete(tempPath);
            return error;
        }
    }

    /// <summary>Deletes all local copies of a master file, whatever URL they were downloaded from.</summary>
    private static void DeleteMasterFile(DownloadMasterFileInfo file) => Delete(MD5.HashHex(file.ConsolidationMasterName) + "_*");

    private void _DeleteAllMasterFile()
    {
        _downloadedMasterFileInfos.Clear();
        if (Directory.Exists(MasterFileFolder))
            Delete("*");
        else
            Logger.Log("MasterManager", "not found Master File Directory");
    }

    private static void Delete(string pattern)
    {
        foreach (var path in FileUtils.DirectoryEnumerateFiles(MasterFileFolder, pattern, SearchOption.TopDirectoryOnly).ToList())
            if (FileUtils.FileDelete(path))
                Logger.Log("MasterManager", "delete master file:" + Path.GetFileName(path));
    }

    private static string CreateConsolidationMasterName(string[] masterNames) => string.Join('-', masterNames.Order(StringComparer.Ordinal));

    /// <summary>The path of the local copy. It contains a hash of the URL, so a new URL gives a new file.</summary>
    private static string CreateMasterFilePath(MasterFileInfo info) => Path.Combine(
        MasterFileFolder, $"{MD5.HashHex(CreateConsolidationMasterName(info.TargetMasterNames))}_{MD5.HashHex(info.DownloadUrl)}");

    /// <summary>
    /// Formats the file's key as an SQL blob literal, x'0A1B'. Returns an empty array if the key isn't hexadecimal. Currently
    /// unused: the files are not encrypted.
    /// </summary>
    private static byte[] CreateCryptKey(MasterFileInfo info) =>
        info.CryptoKey.All(char.IsAsciiHexDigit) ? Encoding.UTF8.GetBytes($"x'{info.CryptoKey}'") : [];
}
