/*
 * Turns objects into JSON text and back as the serialization step of FileSaver. The encrypted
 * variant replaces just the two stream factories, so both variants share the same JSON code.
 */
using Newtonsoft.Json;

namespace Bramwick.Core;

/// <summary>Saves an object as JSON. Currently unused.</summary>
public class JsonSaver<T>(string fileName) : FileSaver<T>(fileName) where T : class, IDataStore
{
    public Formatting format = Formatting.None;

    protected override void SaveInternal(T data, Stream file)
    {
        // Disposing the writer flushes its buffered text and closes the stream. Save can still
        // call ToArray afterwards, because a MemoryStream allows that when closed.
        using var writer = GetWriteStream(file);
        writer.Write(JsonConvert.SerializeObject(data, format));
    }

    protected override T? LoadInternal(Stream file)
    {
        using var reader = GetReadStream(file);
        return JsonConvert.DeserializeObject<T>(reader.ReadToEnd());
    }
}

/// <summary>Saves an object as JSON, encrypted with <see cref="GameConfig.LocalFilePassword"/>. Currently unused.</summary>
public class EncryptedJsonSaver<T>(string fileName) : JsonSaver<T>(fileName) where T : class, IDataStore
{
    private readonly RijndaelEncryptor encryptor = new(GameConfig.LocalFilePassword);

    protected override StreamWriter GetWriteStream(Stream file) => new(encryptor.GetWriteStream(file));

    protected override StreamReader GetReadStream(Stream file) => new(encryptor.GetReadStream(file));
}
