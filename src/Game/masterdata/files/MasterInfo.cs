using System.Diagnostics.CodeAnalysis;

namespace Qel.Master;

/// <summary>What the game server says about its master files.</summary>
/// <param name="Version">Of the whole set; later requests carry it.</param>
public sealed record MasterInfo(string Version, IReadOnlyList<MasterFileInfo> MasterFileInfos);

/// <summary>One file of the server's list.</summary>
/// <param name="TargetMasterNames">The masters in it: one in every list of this game.</param>
/// <param name="FileSize">In bytes. A copy of another size is out of date.</param>
/// <param name="CryptoKey">Hexadecimal digits; the files themselves are plain.</param>
public sealed record MasterFileInfo(string[] TargetMasterNames, string DownloadUrl, long FileSize, string CryptoKey);

/// <summary>A file of the list and its place on this device.</summary>
public sealed record DownloadMasterFileInfo(string ConsolidationMasterName, string SaveFilePath, byte[] CryptoKey, MasterFileInfo MasterFileInfo);

/// <summary>Which file holds a master.</summary>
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

/// <summary>The plan of one update.</summary>
public sealed record MasterDownloadInfo(
    MasterInfo MasterInfo, IReadOnlyList<DownloadMasterFileInfo> DownloadTargets, IReadOnlyList<DownloadMasterFileInfo> Downloaded)
{
    public long TotalDownloadTargetsFileSize => DownloadTargets.Sum(static it => it.MasterFileInfo.FileSize);
}

/// <summary>Why a file did not arrive.</summary>
/// <param name="isHttpError">The server answered, and refused.</param>
/// <param name="isNetworkError">There was no connection, or it broke.</param>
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
