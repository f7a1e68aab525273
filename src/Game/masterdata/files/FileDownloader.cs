/*
 * Streams a file to disk on a background task while the calling side reports progress once per
 * frame. DownloadAsync checks the address, starts Fetch and polls a shared ByteCounter until the
 * task ends. Expected failures come back as a FileDownloadError, whereas cancellation by the
 * caller is thrown as OperationCanceledException. Of the error's two flags, the first is set here
 * for an HTTP error status, the second for timeouts and connection failures.
 */
namespace Qel.Master.Network;

/// <param name="progress">From 0 to 1.</param>
public delegate void DownloadProgress(string url, long downloadedBytes, float progress);

public interface IFileDownloader
{
    /// <summary>
    /// Downloads a file. Returns null on success. Fails if the server sends more than <paramref name="fileSize"/> bytes.
    /// </summary>
    Task<FileDownloadError?> DownloadAsync(string url, string outputFilePath, long fileSize, DownloadProgress? downloadProgress, CancellationToken ct);
}

/// <summary>Downloads files over HTTPS, or over plain HTTP from this machine.</summary>
public sealed class FileDownloader : IFileDownloader
{
    /// <summary>
    /// Limits the wait for data, not the whole download: the countdown restarts after each block
    /// received.
    /// </summary>
    private static readonly TimeSpan s_timeout = TimeSpan.FromSeconds(30);

    public async Task<FileDownloadError?> DownloadAsync(
        string url, string outputFilePath, long fileSize, DownloadProgress? downloadProgress, CancellationToken ct)
    {
        ct.ThrowIfCancellationRequested();
        if (!Uri.TryCreate(url, UriKind.Absolute, out var address) || !HttpRequest.IsAllowed(address))
            return new FileDownloadError(url, "the address is not allowed", false, false);
        var received = new ByteCounter();
        // The token is not given to Task.Run, so Fetch itself handles cancellation and its cleanup
        // is done before the loop below ends.
        var download = Task.Run(() => Fetch(url, HttpRequest.GetClient(address), outputFilePath, fileSize, received, ct), CancellationToken.None);
        while (!download.IsCompleted)
        {
            Report();
            await Async.NextFrame();
        }
        var error = await download;
        // The loop can end before the last blocks were reported, so a successful download reports
        // once more.
        if (error is null)
            Report();
        return error;

        void Report() => downloadProgress?.Invoke(url, received.Bytes, fileSize > 0 ? (float)received.Bytes / fileSize : 0f);
    }

    /// <summary>
    /// An object rather than a number, because Fetch has to update the count while Report reads it,
    /// and async methods can't have ref parameters.
    /// </summary>
    private sealed class ByteCounter
    {
        public long Bytes;
    }

    private static async Task<FileDownloadError?> Fetch(
        string url, HttpClient client, string outputFilePath, long fileSize, ByteCounter received, CancellationToken ct)
    {
        // Cache busting: a unique query parameter keeps proxies from returning a cached file.
        var uncachedUrl = $"{url}{(url.Contains('?') ? '&' : '?')}{DateTime.Now.Ticks}";
        using var timeout = CancellationTokenSource.CreateLinkedTokenSource(ct);
        try
        {
            timeout.CancelAfter(s_timeout);
            // Returns once the headers are in, without buffering the body, so that the loop below
            // can count and limit it as it arrives.
            using var response = await client.GetAsync(uncachedUrl, HttpCompletionOption.ResponseHeadersRead, timeout.Token);
            if (!response.IsSuccessStatusCode)
                return new FileDownloadError(url, $"HTTP/{response.Version} {(int)response.StatusCode} {response.ReasonPhrase}", true, false);
            await using var body = await response.Content.ReadAsStreamAsync(timeout.Token);
            await using var file = File.Create(outputFilePath);
            var buffer = new byte[81920];
            int bytesRead;
            while ((bytesRead = await body.ReadAsync(buffer, timeout.Token)) > 0)
            {
                timeout.CancelAfter(s_timeout);
                received.Bytes += bytesRead;
                // Checked before writing, so the file on disk never grows beyond fileSize.
                if (received.Bytes > fileSize)
                    return new FileDownloadError(url, "file size is different", false, false);
                await file.WriteAsync(buffer.AsMemory(0, bytesRead), ct);
            }
            return null;
        }
        catch (OperationCanceledException) when (!ct.IsCancellationRequested)
        {
            // The filter leaves only the timeout here; a cancellation by the caller passes
            // through.
            return new FileDownloadError(url, "Request timeout", false, true);
        }
        catch (Exception error) when (error is HttpRequestException or HttpIOException)
        {
            // HttpIOException derives from IOException, so this handler must come before the next
            // one, which would report a connection failure without the second flag.
            return new FileDownloadError(url, error.Message, false, true);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return new FileDownloadError(url, error.Message, false, false);
        }
        finally
        {
            // The file was already closed on leaving the try block, so the partial download can be
            // deleted. File.Delete accepts a file that was never created.
            if (ct.IsCancellationRequested)
                File.Delete(outputFilePath);
        }
    }
}
