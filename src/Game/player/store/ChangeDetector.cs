namespace HVT;

/// <summary>
/// Finds the documents that differ from what was last loaded or saved. What changed only inside a list of a record goes
/// unseen, for copies share their lists: whoever changes one marks the document dirty.
/// </summary>
public class ChangeDetector
{
    /// <summary>Copies of the context's documents, in the same order. Empty until something was loaded.</summary>
    public List<IDataSource> SnapShot { get; private set; } = [];

    internal IDbContextDependencies dependencies = null!;

    public virtual void DetectChanges()
    {
        var sources = dependencies.DbContext.Sources;
        for (var i = 0; i < sources.Count; i++)
            sources[i].IsDirty |= SnapShot.Count == 0 || !CheckDataSourceEqual(sources[i], SnapShot[i]);
    }

    public virtual bool CheckDataSourceEqual(IDataSource data, IDataSource snapshot) => data.ToJson() == snapshot.ToJson();

    public virtual void TakeSnapShot() => SnapShot = Copy();

    public void Clear() => SnapShot = [];

    /// <summary>The documents as they are now, to be put in force once they are saved.</summary>
    internal List<IDataSource> Copy() => dependencies.DbContext.Sources.ConvertAll(static source => source.Clone());

    internal void PutInForce(List<IDataSource> copy) => SnapShot = copy;
}
