using System.Text.Json;
using System.Text.Json.Serialization;
using Emberwatch.Synth.Music;

namespace Emberwatch.Synth;

/// <summary>
/// Renders sound effects and music from sound recipes (JSON). The recipes are in the subfolders "sfx", "music" and
/// "instruments" (used by both). Deterministic: the same recipe always results in the same samples.
/// </summary>
public sealed class SoundLibrary
{
    private static readonly JsonSerializerOptions JsonOptions = new(JsonSerializerDefaults.Web)
    {
        UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
        RespectRequiredConstructorParameters = true,
        RespectNullableAnnotations = true,
        ReadCommentHandling = JsonCommentHandling.Skip,
        AllowTrailingCommas = true,
        NumberHandling = JsonNumberHandling.Strict,
        Converters = { new RecipeEnumConverter() },
    };

    private readonly Dictionary<string, Instrument> _instruments;
    private readonly Dictionary<string, MusicPiece> _pieces;
    private readonly Dictionary<string, (SoundEffect Effect, int Variant)> _effects = [];

    public SoundLibrary(string folder)
    {
        _instruments = Load<Instrument>(Path.Combine(folder, "instruments"));
        _pieces = Load<MusicPiece>(Path.Combine(folder, "music"));
        foreach (var (name, effect) in Load<SoundEffect>(Path.Combine(folder, "sfx")))
            for (var variant = 0; variant < effect.ClipCount; variant++)
                _effects[GetClipName(name, variant)] = (effect, variant);
    }

    /// <summary>Names of all clips. Further variants of "hit" are "hit_2", "hit_3" and so on.</summary>
    public IEnumerable<string> ClipNames => _pieces.Keys.Concat(_effects.Keys);

    public bool IsMusic(string name) => _pieces.ContainsKey(name);

    /// <summary>
    /// Whether the clips are one sound at different pitches, to be played in order, instead of random variants.
    /// </summary>
    public bool IsPitchSequence(string name) => _effects.TryGetValue(name, out var effect) && effect.Effect.Steps.Length > 0;

    /// <summary>Whether the clips are one sound at different pitches, to be played in ping-pong order.</summary>
    public bool IsPingPongPitchSequence(string name) => IsPitchSequence(name) && _effects[name].Effect.Turns;

    /// <summary>Names of all clips of a sound, in order.</summary>
    public IReadOnlyList<string> GetClipNames(string name) =>
        _effects.TryGetValue(name, out var effect) ? [.. Enumerable.Range(0, effect.Effect.ClipCount).Select(variant => GetClipName(name, variant))] : [name];

    public Clip Render(string name)
    {
        try
        {
            return _pieces.TryGetValue(name, out var piece) ? Mixer.Render(piece, FindInstrument)
                : _effects.TryGetValue(name, out var effect) ? SoundEffectRenderer.Render(effect.Effect, effect.Variant, FindInstrument)
                : throw new RecipeException($"there is no recipe for \"{name}\"");
        }
        catch (FormatException error)
        {
            throw new RecipeException($"{name}: {error.Message}", error);
        }
        catch (AggregateException error) when (error.InnerException is FormatException cause)
        {
            throw new RecipeException($"{name}: {cause.Message}", cause);
        }
    }

    private static string GetClipName(string name, int variant) => variant == 0 ? name : $"{name}_{variant + 1}";

    private Instrument FindInstrument(string name) =>
        _instruments.TryGetValue(name, out var instrument)
            ? instrument
            : throw new FormatException($"there is no instrument \"{name}\"");

    private static Dictionary<string, T> Load<T>(string folder)
    {
        var recipes = new Dictionary<string, T>();
        foreach (var file in Directory.EnumerateFiles(folder, "*.json").Order(StringComparer.Ordinal))
            try
            {
                recipes[Path.GetFileNameWithoutExtension(file)] = JsonSerializer.Deserialize<T>(File.ReadAllText(file), JsonOptions)!;
            }
            catch (JsonException error)
            {
                throw new RecipeException(error.Message, error) { File = file, Line = (int)(error.LineNumber ?? 0) + 1 };
            }
        return recipes;
    }
}

/// <summary>An error in a sound recipe (JSON), with a message for its author.</summary>
public sealed class RecipeException(string message, Exception? inner = null) : Exception(message, inner)
{
    /// <summary>The recipe file that contains a syntax error. Null for other errors.</summary>
    public string? File { get; init; }

    public int Line { get; init; }
}
