namespace HVT;

/// <summary>
/// Finds documents that differ from the last loaded or saved version. Doesn't detect changes inside a list of a record, because
/// snapshots share the list: after such a change, mark the document as dirty.
/// </summary>
public class ChangeDetector
{
    /// <summary>Copies of all documents as last loaded or saved, in the same order. Empty before the first load.</summary>
    public List<IDataSource> SnapShot { get; private set; } = [];

    internal IDbContextDependencies dependencies = null!;

    public virtual void DetectChanges()
    {
        var sources = dependencies.DbContext.Sources;
        for (var i = 0; i < sources.Count; i++)
            sources[i].IsDirty |= SnapShot.Count == 0 || !CheckDataSourceEqual(sources[i], SnapShot[i]);
    }

    public virtual bool CheckDataSourceEqual(IDataSource data, IDataSource snapshot) => data.ToJson() == snapshot.ToJson();

    public virtual void TakeSnapShot() => SnapShot = CopyDocuments();

    public void Clear() => SnapShot = [];

    /// <summary>Copies the current documents, to become the snapshot after they are saved.</summary>
    internal List<IDataSource> CopyDocuments() => dependencies.DbContext.Sources.ConvertAll(static source => source.Clone());

    internal void SetSnapShot(List<IDataSource> snapshot) => SnapShot = snapshot;
}
