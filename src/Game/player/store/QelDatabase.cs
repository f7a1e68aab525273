using Qels.Common.Proto.Api;

namespace HVT;

/// <summary>
/// Stores the save on the game server: first the documents, then the change of the premium currency, which the server manages.
/// </summary>
public sealed partial class QelDatabase(QelDbContext context) : IDatabase
{
    private const string SubCategory = "none";

    // Plain strings that are saved together with the documents.
    private readonly TextDocument _rewardedBattleDocument = new("Paid_run"), _raidScoreDocument = new("Raid_score");

    private bool _isClosed;

    public QelDbContext DbContext { get; } = context;

    private QelChangeDetector ChangeDetector => (QelChangeDetector)DbContext.Dependencies.ChangeDetector;

    /// <summary>
    /// Timestamp of the last saved battle whose rewards were granted. If the game is closed before it deletes this saved
    /// battle, the next start deletes it, so that the rewards aren't granted twice.
    /// </summary>
    public string LastRewardedBattle { get => _rewardedBattleDocument.Text; set => _rewardedBattleDocument.Text = value; }

    /// <summary>
    /// The best boss raid score that hasn't been sent to the ranking yet, formatted by <see cref="PlayerChallenge_BossRaid"/>.
    /// </summary>
    public string UnsentRaidScore { get => _raidScoreDocument.Text; set => _raidScoreDocument.Text = value; }

    private TextDocument[] TextDocuments => [_rewardedBattleDocument, _raidScoreDocument];

    /// <summary>Prevents further saves, because the player's session has ended or the save wasn't loaded completely.</summary>
    public void Close() => _isClosed = true;

    /// <summary>
    /// Allows saving again when the player, after declining to switch accounts, is logged back in to the old account.
    /// </summary>
    public void Reopen() => _isClosed = false;

    /// <exception cref="OperationCanceledException">The player has logged out. The caller must not continue.</exception>
    public async Task<int> SaveChanges(bool force)
    {
        if (GameManager.CriticalError)
            return 0;
        ThrowIfClosed();
        var sources = force ? DbContext.Sources : [.. DbContext.ChangedSources];
        var textDocuments = Array.FindAll(TextDocuments, static it => it.Text != it.SavedText);
        if (sources.Count + textDocuments.Length == 0)
            return 0;
        var gems = DbContext.ServerMoney;
        var documents = sources.ConvertAll(static source => CreateDocument(source.PropertyName, source.ToJson()));
        AddMoneyChangeRecord(documents, gems);
        var texts = Array.ConvertAll(textDocuments, static it => it.Text);
        documents.AddRange(textDocuments.Select(static it => CreateDocument(it.Name, it.Text)));
        foreach (var source in sources)
            source.IsDirty = false;
        var isSaved = await SaveRequest(documents);
        ThrowIfClosed();
        if (!isSaved)
        {
            foreach (var source in sources)
                source.IsDirty = true;
            return 0;
        }
        for (var i = 0; i < textDocuments.Length; i++)
            textDocuments[i].SavedText = texts[i];
        _hasMoneyChangeRecord = gems != ChangeDetector.ServerMoneySnapShot;
        await SendMoneyChange(gems);
        return sources.Count;
    }

    public async Task Clear()
    {
        if (await SaveRequest(DbContext.Sources.ConvertAll(static source => CreateDocument(source.PropertyName, ""))))
            foreach (var source in DbContext.Sources)
                source.IsDirty = false;
    }

    /// <returns>Whether the server has saved the documents.</returns>
    public static async Task<bool> SaveRequest(List<SaveRequestData> documents) =>
        documents.Count == 0 || await ServerManager.Server.Save(new SaveRequest { SaveRequestDatas = { documents } }) is not null;

    /// <summary>Calls the server. Throws if the player has logged out before or during the call.</summary>
    private async Task<T?> CallServer<T>(Func<IPlayerServer, Task<T?>> call) where T : class
    {
        ThrowIfClosed();
        var response = await call(ServerManager.Server);
        ThrowIfClosed();
        return response;
    }

    private void ThrowIfClosed()
    {
        if (_isClosed)
            throw new OperationCanceledException();
    }

    private static SaveRequestData CreateDocument(string name, string data) =>
        new() { MainCategory = name, SubCategory = SubCategory, Data = data, Description = "" };

    private sealed class TextDocument(string name)
    {
        public string Name { get; } = name;

        public string Text { get; set; } = "";

        public string SavedText { get; set; } = "";
    }
}
