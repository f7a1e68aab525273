namespace Bramwick.Core;

/// <summary>What a file store can save.</summary>
public interface IDataStore
{
    void PreSave();

    void PostLoad();
}

/// <summary>A store of one object.</summary>
public interface IDataSaver<T>
{
    void Save(T data);

    /// <summary>False when nothing is stored.</summary>
    bool Load(out T? data);

    void Delete();
}

/// <summary>Keeps one object in a file of the player's folder. Saving replaces the file whole or not at all. Nobody uses it yet.</summary>
public abstract class FileSaver<T>(string fileName) : IDataSaver<T> where T : class, IDataStore
{
    protected readonly string m_FileName = AppUtil.PersistentPath(fileName);

    public virtual void Save(T data)
    {
        data.PreSave();
        using var file = new MemoryStream();
        SaveInternal(data, file);
        Storage.WriteAtomic(m_FileName, file.ToArray());
    }

    public virtual bool Load(out T? data)
    {
        data = null;
        if (!File.Exists(m_FileName))
            return false;
        using (var file = File.OpenRead(m_FileName))
            data = LoadInternal(file);
        data?.PostLoad();
        return data is not null;
    }

    public virtual void Delete() => File.Delete(m_FileName);

    protected abstract void SaveInternal(T data, Stream file);

    protected abstract T? LoadInternal(Stream file);

    protected virtual StreamWriter GetWriteStream(Stream file) => new(file);

    protected virtual StreamReader GetReadStream(Stream file) => new(file);
}
