using System.Runtime.CompilerServices;

namespace HVT;

/// <summary>The documents of a save and the one way to persist a change of them.</summary>
public abstract class DbContextBase
{
    private readonly ChangeDetector _detector;
    private Task _turn = Task.CompletedTask;

    protected DbContextBase()
    {
        Dependencies = CreateDependencies();
        _detector = Dependencies.ChangeDetector;
        _detector.dependencies = Dependencies;
    }

    public List<IDataSource> Sources { get; } = [];

    /// <summary>What the last look for changes found.</summary>
    public List<IDataSource> ChangedSources { get; } = [];

    public IDbContextDependencies Dependencies { get; }

    /// <summary>Some document holds what the store has not taken yet, as far as a save has looked.</summary>
    public bool HasUnsaved => Sources.Exists(static source => source.IsDirty);

    /// <summary>A save is under way, or waits for its turn.</summary>
    public bool IsSaving => !_turn.IsCompleted;

    protected abstract IDbContextDependencies CreateDependencies();

    /// <summary>Documents are stored in this order and under the names of their properties: a new name is a new document.</summary>
    protected void Add(IDataSource source, [CallerArgumentExpression(nameof(source))] string name = "")
    {
        source.PropertyName = name;
        Sources.Add(source);
    }

    public async Task<bool> LoadAll()
    {
        var loaded = await Dependencies.Database.LoadAll();
        if (loaded)
            _detector.TakeSnapShot();
        return loaded;
    }

    /// <summary>
    /// Stores what has changed, or everything. Saves take turns, and each one looks for changes only when its turn has
    /// come: what changes while another is under way belongs to the next.
    /// </summary>
    /// <returns>The number of documents stored.</returns>
    public Task<int> SaveChanges(bool force) => TakeTurn(() => SaveInTurn(force));

    /// <summary>For whoever has the turn already.</summary>
    internal virtual async Task<int> SaveInTurn(bool force)
    {
        if (!force)
            DetectChanges();
        // Taken in the same breath as the documents' texts, and in force only when those have arrived.
        var copy = _detector.Copy();
        var written = await Dependencies.Database.SaveChanges(force);
        _detector.PutInForce(copy);
        return written;
    }

    /// <summary>Lets nobody save meanwhile.</summary>
    internal async Task<T> TakeTurn<T>(Func<Task<T>> work)
    {
        var before = _turn;
        // Whoever waited for the turn before goes on first, so that its next change is part of this one.
        var end = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        _turn = end.Task;
        await before;
        try
        {
            return await work();
        }
        finally
        {
            end.SetResult();
        }
    }

    /// <summary>Empties every document in the store.</summary>
    public Task Clear() => Dependencies.Database.Clear();

    public void DetectChanges()
    {
        _detector.DetectChanges();
        ChangedSources.Clear();
        ChangedSources.AddRange(Sources.FindAll(static source => source.IsDirty));
    }
}
