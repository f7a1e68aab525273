using Newtonsoft.Json;

namespace HVT;

/// <summary>Saves the unfinished run to a file, so that it can be resumed after a restart.</summary>
public sealed class IngameData
{
    public const string FileName = "Data_Player1";

    /// <summary>Ignores type names, so that a manipulated file can't create objects of arbitrary types.</summary>
    public static readonly JsonSerializerSettings JsonSettings = new()
    {
        ReferenceLoopHandling = ReferenceLoopHandling.Ignore,
        TypeNameHandling = TypeNameHandling.None,
        NullValueHandling = NullValueHandling.Ignore,
        Converters = { new WrappedNumberConverter(), new Vector2Converter() },
    };

    /// <summary>Identifies the current version of the file by its write time. Empty if there is no file.</summary>
    public static string FileTimestamp => new FileInfo(FilePath) is { Exists: true } file ? file.LastWriteTimeUtc.Ticks.ToString() : "";

    private static string FilePath => Storage.GetPath(FileName + ".bytes");

    /// <summary>Creates the records of a new run, without saving them.</summary>
    public void CreateNewData(int stageKey) =>
        IngamePlayer.DbContext = new IngameDbContext { stage = { stageKey = stageKey } };

    /// <summary>
    /// Writes the current run, or deletes the file if there is none. Errors are only logged, because a full or locked
    /// disk must not stop the battle. The next save tries again.
    /// </summary>
    public void Save()
    {
        try
        {
            if (IngamePlayer.DbContext is not { } run)
            {
                AppUtil.DeleteBinaryFile(FileName);
                return;
            }
            Game.Current?.PreSave();
            AppUtil.SaveBinaryFile(ToJson(run), FileName);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error("IngameData", $"The run was not saved: {error.Message}");
        }
    }

    public void RemoveData()
    {
        IngamePlayer.DbContext = null;
        Save();
    }

    /// <summary>
    /// Loads the saved run. A corrupt file is renamed and ignored. If another program has locked the file, the
    /// exception is passed on and the player can retry.
    /// </summary>
    public async Task Load()
    {
        await Async.NextFrame();
        IngamePlayer.DbContext = null;
        if (!AppUtil.ExistBinaryFile(FileName))
            return;
        try
        {
            IngamePlayer.DbContext = FromJson((string?)AppUtil.LoadBinaryData(FileName));
        }
        catch (Exception error) when (error is JsonException or InvalidDataException or InvalidCastException or FormatException or OverflowException)
        {
            Log.Error("IngameData", $"Ignoring the saved run, because it can't be read: {error.Message}");
            Storage.RenameDamagedFile(FilePath);
        }
    }

    public static string ToJson(IngameDbContext run) => JsonConvert.SerializeObject(run, Formatting.None, JsonSettings);

    /// <summary>Reads a run from JSON. Missing members get the values of a new run.</summary>
    public static IngameDbContext? FromJson(string? text) =>
        string.IsNullOrEmpty(text) ? null : JsonConvert.DeserializeObject<IngameDbContext>(text, JsonSettings);
}
