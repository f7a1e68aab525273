namespace HVT;

/// <summary>A document of the player's save, stored as JSON.</summary>
public interface IDataSource
{
    /// <summary>The document's name on the server.</summary>
    string PropertyName { get; set; }

    /// <summary>Whether the next save must include the document, even if no change is detected.</summary>
    bool IsDirty { get; set; }

    string ToJson();

    /// <summary>Loads the document from JSON.</summary>
    void MergeFrom(string json);

    IDataSource Clone();
}

/// <summary>A record in a save document.</summary>
public interface IDataEntity
{
    /// <summary>Creates a shallow copy, which shares its lists with the original.</summary>
    IDataEntity Clone();
}

public interface IHasPrimaryKey
{
    long PK { get; set; }
}

/// <summary>Loads and stores the documents of a save.</summary>
public interface IDatabase
{
    Task<bool> LoadAll();

    /// <summary>
    /// Saves the changed documents, or all. Serializes them before the first await. Returns the number of saved documents.
    /// </summary>
    Task<int> SaveChanges(bool force);

    Task Clear();
}

/// <summary>The parts of a save, which need access to each other.</summary>
public interface IDbContextDependencies
{
    DbContextBase DbContext { get; }
    IDatabase Database { get; }
    ChangeDetector ChangeDetector { get; }
}

/// <summary>Base class of all records in the save.</summary>
public abstract class DataRecord : IDataEntity
{
    public IDataEntity Clone() => (IDataEntity)MemberwiseClone();
}
