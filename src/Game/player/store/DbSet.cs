/*
 * Stores records by primary key and serializes them as a plain JSON list, from which MergeFrom
 * rebuilds the keys. Methods that add, replace or remove records set IsDirty themselves; edits
 * inside a record are left to ChangeDetector, which compares ToJson with that of an earlier Clone.
 * MergeFrom also sets maxPk, from which Add generates keys, so load before adding records with key
 * 0.
 */
using System.Collections;

namespace HVT;

/// <summary>A save document with a keyed collection of records. Keeps the insertion order unless records are removed.</summary>
public sealed class DbSet<T> : IDataSource, IEnumerable<KeyValuePair<long, T>> where T : class, IDataEntity, IHasPrimaryKey
{
    // The last generated key, or the highest loaded key.
    private long maxPk;

    public string PropertyName { get; set; } = "";

    public bool IsDirty { get; set; }

    public Dictionary<long, T> Entities { get; } = [];

    public int Count => Entities.Count;

    public Dictionary<long, T>.ValueCollection Values => Entities.Values;

    public bool IsReadOnly => false;

    public T this[long key]
    {
        get => Entities[key];
        set
        {
            // ToJson doesn't write the key, so it must equal record.PK, or the record has another
            // key after a reload.
            IsDirty = true;
            Entities[key] = value;
        }
    }

    /// <summary>Adds a record. A record with key 0 gets a generated key.</summary>
    public void Add(T record)
    {
        IsDirty = true;
        // After loading keys 3 and 7, for example, a record with key 0 gets key 8.
        if (record.PK == 0)
            record.PK = ++maxPk;
        Entities.Add(record.PK, record);
    }

    public bool Remove(long key)
    {
        IsDirty = true;
        return Entities.Remove(key);
    }

    public bool Remove(T record) => Remove(record.PK);

    public bool TryGetValue(long key, [System.Diagnostics.CodeAnalysis.MaybeNullWhen(false)] out T record) => Entities.TryGetValue(key, out record);

    public bool ContainsKey(long key) => Entities.ContainsKey(key);

    public void Clear()
    {
        IsDirty = true;
        Entities.Clear();
    }

    public string ToJson() => SaveJson.Write(Entities.Values);

    public void MergeFrom(string json)
    {
        IsDirty = true;
        var records = SaveJson.Read<List<T>>(json);
        // Records already in the collection stay, and a loaded key that is already present makes
        // Add throw.
        foreach (var record in records)
            Entities.Add(record.PK, record);
        // Max would throw on an empty list.
        if (records.Count > 0)
            maxPk = records.Max(static record => record.PK);
    }

    public IDataSource Clone()
    {
        var copy = new DbSet<T> { PropertyName = PropertyName };
        foreach (var (key, record) in Entities)
            copy.Entities.Add(key, (T)record.Clone());
        return copy;
    }

    public Dictionary<long, T>.Enumerator GetEnumerator() => Entities.GetEnumerator();

    IEnumerator<KeyValuePair<long, T>> IEnumerable<KeyValuePair<long, T>>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
