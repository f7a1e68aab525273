using System.Diagnostics.CodeAnalysis;

namespace Qel.Master;

/// <summary>The game server's list of master files.</summary>
/// <param name="Version">Version of the whole list. Sent with all later requests.</param>
public sealed record MasterInfo(string Version, IReadOnlyList<MasterFileInfo> MasterFileInfos);

/// <summary>A master file on the server: a table that the game downloads.</summary>
/// <param name="TargetMasterNames">Names of the tables in the file; always one in this game.</param>
/// <param name="FileSize">In bytes. A local copy of a different size is outdated.</param>
/// <param name="CryptoKey">Hexadecimal digits. Unused: the files are not encrypted.</param>
public sealed record MasterFileInfo(string[] TargetMasterNames, string DownloadUrl, long FileSize, string CryptoKey);

/// <summary>A master file and the path of its local copy.</summary>
public sealed record DownloadMasterFileInfo(string ConsolidationMasterName, string SaveFilePath, byte[] CryptoKey, MasterFileInfo MasterFileInfo);

/// <summary>The master files by the names of the tables that they contain.</summary>
public sealed class DownloadMasterFileInfoCollection
{
    private readonly Dictionary<string, DownloadMasterFileInfo> _entries = new(StringComparer.Ordinal);

    public void AddOrUpdate(DownloadMasterFileInfo file)
    {
        foreach (var name in file.MasterFileInfo.TargetMasterNames)
            _entries[name] = file;
    }

    public void AddOrUpdate(IReadOnlyList<DownloadMasterFileInfo> files)
    {
        foreach (var file in files)
            AddOrUpdate(file);
    }

    public bool TryGetValue(string masterName, [NotNullWhen(true)] out DownloadMasterFileInfo? file) => _entries.TryGetValue(masterName, out file);

    public void Clear() => _entries.Clear();
}

/// <summary>The files to download in an update, and those that are already up to date.</summary>
public sealed record MasterDownloadInfo(
    MasterInfo MasterInfo, IReadOnlyList<DownloadMasterFileInfo> DownloadTargets, IReadOnlyList<DownloadMasterFileInfo> Downloaded)
{
    public long TotalDownloadTargetsFileSize => DownloadTargets.Sum(static it => it.MasterFileInfo.FileSize);
}

/// <summary>The reason why a download failed.</summary>
/// <param name="isHttpError">The server responded with an error status.</param>
/// <param name="isNetworkError">The connection failed or timed out.</param>
public sealed record FileDownloadError(string url, string error, bool isHttpError, bool isNetworkError)
{
    public override string ToString() => $"url:[ {url} ] error:[ {error} ] isHttpError:[ {isHttpError} ] isNetworkError:[ {isNetworkError} ]";
}

public enum ErrorHandlerResult
{
    Retry = 0,
    Abort = 1,
    Complete = 2,
}

public sealed class MasterManagerException(string message) : Exception(message);
