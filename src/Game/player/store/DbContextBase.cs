using System.Runtime.CompilerServices;

namespace HVT;

/// <summary>The documents of a save. <see cref="SaveChanges"/> is the only way to persist changes.</summary>
public abstract class DbContextBase
{
    private readonly ChangeDetector _changeDetector;
    private Task _lastQueuedWork = Task.CompletedTask;

    protected DbContextBase()
    {
        Dependencies = CreateDependencies();
        _changeDetector = Dependencies.ChangeDetector;
        _changeDetector.dependencies = Dependencies;
    }

    public List<IDataSource> Sources { get; } = [];

    /// <summary>The dirty documents found by the last <see cref="DetectChanges"/>.</summary>
    public List<IDataSource> ChangedSources { get; } = [];

    public IDbContextDependencies Dependencies { get; }

    /// <summary>
    /// Whether a document is marked as dirty. To include the latest changes, call <see cref="DetectChanges"/> before.
    /// </summary>
    public bool HasDirtyDocuments => Sources.Exists(static source => source.IsDirty);

    /// <summary>Whether a save is running or queued.</summary>
    public bool IsSaving => !_lastQueuedWork.IsCompleted;

    protected abstract IDbContextDependencies CreateDependencies();

    /// <summary>
    /// Registers a document. It is stored under the name of its property, so renaming the property loses the stored data.
    /// </summary>
    protected void Add(IDataSource source, [CallerArgumentExpression(nameof(source))] string name = "")
    {
        source.PropertyName = name;
        Sources.Add(source);
    }

    public async Task<bool> LoadAll()
    {
        var isLoaded = await Dependencies.Database.LoadAll();
        if (isLoaded)
            _changeDetector.TakeSnapShot();
        return isLoaded;
    }

    /// <summary>
    /// Saves the changed documents, or all if <paramref name="force"/> is set. Saves run one at a time: changes made during a
    /// save are part of the next save.
    /// </summary>
    /// <returns>The number of saved documents.</returns>
    public Task<int> SaveChanges(bool force) => RunExclusive(() => SaveWithoutQueuing(force));

    /// <summary>
    /// Saves immediately. Only call this inside <see cref="RunExclusive{T}"/>, where <see cref="SaveChanges"/> would wait
    /// forever for the running work to end.
    /// </summary>
    internal virtual async Task<int> SaveWithoutQueuing(bool force)
    {
        if (!force)
            DetectChanges();
        // Copy the documents before the first await, so that the snapshot matches the JSON that is sent.
        var snapshot = _changeDetector.CopyDocuments();
        var savedCount = await Dependencies.Database.SaveChanges(force);
        _changeDetector.SetSnapShot(snapshot);
        return savedCount;
    }

    /// <summary>
    /// Runs work while nothing is being saved: waits for queued saves, and blocks new saves until the work is done.
    /// </summary>
    internal async Task<T> RunExclusive<T>(Func<Task<T>> work)
    {
        var previousWork = _lastQueuedWork;
        // Without this option, SetResult would run the next save before the caller of the finished save continues. The next save
        // would then miss the changes that this caller makes.
        var end = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        _lastQueuedWork = end.Task;
        await previousWork;
        try
        {
            return await work();
        }
        finally
        {
            end.SetResult();
        }
    }

    /// <summary>Clears all documents on the server.</summary>
    public Task Clear() => Dependencies.Database.Clear();

    public void DetectChanges()
    {
        _changeDetector.DetectChanges();
        ChangedSources.Clear();
        ChangedSources.AddRange(Sources.FindAll(static source => source.IsDirty));
    }
}
