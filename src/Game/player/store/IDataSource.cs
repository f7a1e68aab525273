namespace HVT;

/// <summary>One document of the save.</summary>
public interface IDataSource
{
    /// <summary>The name under which the server keeps it.</summary>
    string PropertyName { get; set; }

    /// <summary>The next save writes it, whether it looks changed or not.</summary>
    bool IsDirty { get; set; }

    string ToJson();

    /// <summary>Takes over a stored text.</summary>
    void MergeFrom(string json);

    IDataSource Clone();
}

/// <summary>A record that a document can hold.</summary>
public interface IDataEntity
{
    /// <summary>Numbers and dates are copied, lists and texts are shared.</summary>
    IDataEntity Clone();
}

/// <summary>A record that is found by a key, which its own fields form.</summary>
public interface IHasPrimaryKey
{
    long PK { get; set; }
}

/// <summary>Where documents are kept.</summary>
public interface IDatabase
{
    Task<bool> LoadAll();

    /// <summary>Reads the documents before its first wait. Returns how many were stored.</summary>
    Task<int> SaveChanges(bool force);

    Task Clear();
}

/// <summary>The parts of one save context, for each other.</summary>
public interface IDbContextDependencies
{
    DbContextBase DbContext { get; }
    IDatabase Database { get; }
    ChangeDetector ChangeDetector { get; }
}

/// <summary>Base of all records.</summary>
public abstract class DataRecord : IDataEntity
{
    public IDataEntity Clone() => (IDataEntity)MemberwiseClone();
}
