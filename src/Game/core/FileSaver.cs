namespace Bramwick.Core;

/// <summary>An object that is notified before it is saved and after it was loaded.</summary>
public interface IDataStore
{
    void PreSave();

    void PostLoad();
}

/// <summary>Saves and loads a single object.</summary>
public interface IDataSaver<T>
{
    void Save(T data);

    /// <summary>Returns false if there is no saved object.</summary>
    bool Load(out T? data);

    void Delete();
}

/// <summary>Saves an object to a file in the player's data folder. Writes are atomic. Currently unused.</summary>
public abstract class FileSaver<T>(string fileName) : IDataSaver<T> where T : class, IDataStore
{
    protected readonly string m_FileName = AppUtil.GetPersistentPath(fileName);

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
