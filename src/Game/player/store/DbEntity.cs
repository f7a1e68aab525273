/*
 * Wraps a single record as a save document: Update and MergeFrom replace the whole record and set
 * IsDirty, whereas edits to the record's own fields are found by ChangeDetector's JSON comparison.
 */
namespace HVT;

/// <summary>A save document with a single record.</summary>
public sealed class DbEntity<T> : IDataSource where T : class, IDataEntity, new()
{
    public string PropertyName { get; set; } = "";

    public bool IsDirty { get; set; }

    public T Entity { get; set; } = new();

    public void Update(T record)
    {
        IsDirty = true;
        Entity = record;
    }

    public string ToJson() => SaveJson.Write(Entity);

    public void MergeFrom(string json) => Update(SaveJson.Read<T>(json));

    public IDataSource Clone() => new DbEntity<T> { PropertyName = PropertyName, Entity = (T)Entity.Clone() };
}
