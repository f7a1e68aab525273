using System.Globalization;
using Newtonsoft.Json;

namespace HVT;

/// <summary>Keeps the unfinished run in a file, so that it survives the end of the program.</summary>
public sealed class IngameData
{
    public const string FileName = "Data_Player1";

    /// <summary>Type names in the file are neither written nor obeyed.</summary>
    public static readonly JsonSerializerSettings JsonSettings = new()
    {
        ReferenceLoopHandling = ReferenceLoopHandling.Ignore,
        TypeNameHandling = TypeNameHandling.None,
        NullValueHandling = NullValueHandling.Ignore,
        Converters = { new WrappedNumberConverter(), new PlainVectorConverter() },
    };

    /// <summary>Tells each writing of the file from every other; empty without a file.</summary>
    public static string Stamp => new FileInfo(FilePath) is { Exists: true } file ? file.LastWriteTimeUtc.Ticks.ToString(CultureInfo.InvariantCulture) : "";

    private static string FilePath => Storage.PathOf(FileName + ".bytes");

    /// <summary>A fresh run; nothing is written yet.</summary>
    public void CreateNewData(int stageKey) =>
        IngamePlayer.DbContext = new IngameDbContext { stage = { stageKey = stageKey } };

    /// <summary>A disk that is full or locked must not stop a battle: the next turn tries again.</summary>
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
    /// Never done within the calling frame. A damaged file counts as no run and is put aside; for one that another program
    /// holds the player tries again.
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
            Log.Error("IngameData", $"The unfinished run can't be read, so there is none: {error.Message}");
            Storage.SetAside(FilePath);
        }
    }

    public static string ToJson(IngameDbContext run) => JsonConvert.SerializeObject(run, Formatting.None, JsonSettings);

    /// <summary>Members that the text lacks keep the values of a new run.</summary>
    public static IngameDbContext? FromJson(string? text) =>
        string.IsNullOrEmpty(text) ? null : JsonConvert.DeserializeObject<IngameDbContext>(text, JsonSettings);
}
