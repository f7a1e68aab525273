using Qels.Common.Proto.Api;

namespace HVT;

/// <summary>
/// Keeps the save on the game server. Documents go out first, then the change of the premium currency, which the server
/// counts itself. Nothing is taken for stored before the server has said so.
/// </summary>
public sealed partial class QelDatabase(QelDbContext context) : IDatabase
{
    private const string SubCategory = "none";

    // Short texts that are stored in one call with the documents, each under its name.
    private readonly Note _run = new("Paid_run"), _raid = new("Raid_score");

    private bool _closed;

    public QelDbContext DbContext { get; } = context;

    private QelChangeDetector Detector => (QelChangeDetector)DbContext.Dependencies.ChangeDetector;

    /// <summary>
    /// The last run whose rewards the player has got. It is stored in one call with them: should the game end before the
    /// run's own file is gone, the next start knows that there is nothing left to earn.
    /// </summary>
    public string PaidRun { get => _run.Text; set => _run.Text = value; }

    /// <summary>The best raid that the ranking has not heard of, as its owner writes it.</summary>
    public string RaidScore { get => _raid.Text; set => _raid.Text = value; }

    private Note[] Notes => [_run, _raid];

    /// <summary>Writes nothing any more: another login has begun, or this save was never read whole.</summary>
    public void Close() => _closed = true;

    /// <summary>The player is back whose save this is.</summary>
    public void Reopen() => _closed = false;

    /// <exception cref="OperationCanceledException">The login has ended, and with it whatever was to follow this save.</exception>
    public async Task<int> SaveChanges(bool force)
    {
        if (GameManager.CriticalError)
            return 0;
        EndWithLogin();
        var sources = force ? DbContext.Sources : [.. DbContext.ChangedSources];
        var notes = Array.FindAll(Notes, static note => note.Text != note.Stored);
        if (sources.Count + notes.Length == 0)
            return 0;
        var gems = DbContext.ServerMoney;
        var documents = sources.ConvertAll(static source => Document(source.PropertyName, source.ToJson()));
        NoteMoneyChange(documents, gems);
        var texts = Array.ConvertAll(notes, static note => note.Text);
        documents.AddRange(notes.Select(static note => Document(note.Name, note.Text)));
        foreach (var source in sources)
            source.IsDirty = false;
        var stored = await SaveRequest(documents);
        EndWithLogin();
        if (!stored)
        {
            foreach (var source in sources)
                source.IsDirty = true;
            return 0;
        }
        for (var i = 0; i < notes.Length; i++)
            notes[i].Stored = texts[i];
        _noteStands = gems != Detector.ServerMoneySnapShot;
        await SendMoneyChange(gems);
        return sources.Count;
    }

    public async Task Clear()
    {
        if (await SaveRequest(DbContext.Sources.ConvertAll(static source => Document(source.PropertyName, ""))))
            foreach (var source in DbContext.Sources)
                source.IsDirty = false;
    }

    /// <returns>Whether the server has them.</returns>
    public static async Task<bool> SaveRequest(List<SaveRequestData> documents) =>
        documents.Count == 0 || await ServerManager.Server.Save(new SaveRequest { SaveRequestDatas = { documents } }) is not null;

    /// <summary>A login that has ended neither asks the server nor hears its answer.</summary>
    private async Task<T?> Ask<T>(Func<IPlayerServer, Task<T?>> question) where T : class
    {
        EndWithLogin();
        var answer = await question(ServerManager.Server);
        EndWithLogin();
        return answer;
    }

    private void EndWithLogin()
    {
        if (_closed)
            throw new OperationCanceledException();
    }

    private static SaveRequestData Document(string name, string data) =>
        new() { MainCategory = name, SubCategory = SubCategory, Data = data, Description = "" };

    private sealed class Note(string name)
    {
        public string Name { get; } = name;

        public string Text { get; set; } = "";

        /// <summary>What the server has.</summary>
        public string Stored { get; set; } = "";
    }
}
