/*
 * Starts and stops the game on a temporary folder whose files are damaged, deleted or mixed in
 * between. The test class is itself the GameBridge, so error dialogs end up in
 * OpenErrorDialogAsync, which records the message and runs _fixProblem, as a player would fix the
 * cause before retrying. Each test notes the player's UID, changes the folder only while the game
 * is stopped, and compares the UID after the next start.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>
/// Damages the player's data folder between two starts. The game must restore the progress or tell the player what was lost.
/// </summary>
public sealed class DamagedFolderTests : GameBridge, IDisposable
{
    private readonly TemporaryPlayerFolder _folder = new();
    private readonly List<string> _shownErrors = [];
    /// <summary>
    /// Read before the constructor replaces Current, so that Dispose can put it back for the tests
    /// that follow.
    /// </summary>
    private readonly GameBridge _originalBridge = Current;
    private Action _fixProblem = static () => { };

    public DamagedFolderTests()
    {
        Current = this;
        GameContent.Load();
        ServerManager.Server = new PlayerServer();
    }

    private enum Damage
    {
        Missing,
        Truncated,
        OneByteChanged,
        Locked,
    }

    [Fact]
    public void A_single_damaged_file_never_costs_progress()
    {
        StartGame();
        var id = Player.UID;
        Player.Currency.Add(new ItemData(CurrencyKey.Gold, 12_345));
        HeadlessHost.RunUntilCompleted(Player.DbContext.SaveChanges(false));
        var gold = Player.Currency.Get(CurrencyKey.Gold);
        GameProcess.Stop();
        var intactFiles = Directory.GetFiles(_folder.Path, "*", SearchOption.AllDirectories).ToDictionary(static path => path, File.ReadAllBytes);
        // Makes sure that the loop really covers the database and doesn't pass on a folder without
        // it.
        Assert.Contains(intactFiles.Keys, static path => path.EndsWith("players.db", StringComparison.Ordinal));

        foreach (var path in intactFiles.Keys)
            foreach (var damage in Enum.GetValues<Damage>())
            {
                if (damage == Damage.Locked && OperatingSystem.IsWindows())
                    continue; // Windows doesn't let the game rename a locked file
                // Each start may repair or rewrite files, so the intact folder is restored before
                // the next damage. This keeps it at one damaged file at a time.
                ReplaceFiles(intactFiles);
                // Disposed at the end of each pass, even if no dialog released the lock, so that
                // the next pass can delete the folder.
                using var fileLock = DamageFile(damage, path);
                _fixProblem = () => fileLock?.Dispose(); // before retrying, the player closes the program that locks the file
                _shownErrors.Clear();
                StartGame($"{damage} {Path.GetFileName(path)}");
                Assert.True(Player.UID == id && Player.Currency.Get(CurrencyKey.Gold) == gold, $"{damage} {Path.GetFileName(path)}: {Player.UID}, {Player.Currency.Get(CurrencyKey.Gold)} gold, shown errors: {string.Join(" | ", _shownErrors)}");
                GameProcess.Stop();
            }
    }

    /// <summary>
    /// A remaining database copy brings the player back with a message. Preferences alone show that
    /// there was a player, so the loss is reported. An empty folder looks like a first start and
    /// must stay silent.
    /// </summary>
    [Theory]
    [InlineData(true, "ui_popup_save_restored", "players.db.copy")]
    [InlineData(false, "ui_popup_save_gone", "preferences.json", "preferences.key")]
    [InlineData(false, null)]
    public void With_most_files_missing_the_game_restores_the_player_or_reports_the_loss(bool isRestored, string? messageKey, params string[] remainingFiles)
    {
        StartGame();
        var id = Player.UID;
        GameProcess.Stop();
        foreach (var path in Directory.GetFiles(_folder.Path, "*", SearchOption.AllDirectories))
            if (!remainingFiles.Contains(Path.GetFileName(path)))
                File.Delete(path);
        StartGame();
        Assert.Equal(isRestored, Player.UID == id);
        Assert.Equal(messageKey is null ? 0 : 1, _shownErrors.Count);
        // Passes on an empty list without calling the lambda, so a null messageKey is never used.
        Assert.All(_shownErrors, error => Assert.StartsWith(GetLocalizedString(messageKey!).Split('{')[0], error)); // the text before the date
    }

    [Fact]
    public void After_fixing_the_reported_problem_the_player_gets_the_same_account_back()
    {
        StartGame();
        var id = Player.UID;
        GameProcess.Stop();
        var key = Path.Combine(_folder.Path, "preferences.key");
        File.Delete(key);
        // A folder with this name stands in the way of a file of the same name, so the game can't
        // write the new key until _fixProblem removes the folder.
        var blockingFolder = Directory.CreateDirectory(key + ".new");
        _fixProblem = blockingFolder.Delete;
        StartGame();
        Assert.Equal(id, Player.UID);
        Assert.Single(_shownErrors);
    }

    /// <summary>
    /// The backup is restored, but the given files keep the newer version that the game has created since. The restored services
    /// don't know that version.
    /// </summary>
    [Theory]
    [InlineData("preferences.json")]
    [InlineData("preferences.json", "keychain.json")]
    public void After_restoring_a_backup_the_player_gets_the_same_account_back(params string[] lostFiles)
    {
        StartGame();
        var id = Player.UID;
        GameProcess.Stop();
        var backup = Directory.GetFiles(_folder.Path, "*", SearchOption.AllDirectories).ToDictionary(static path => path, File.ReadAllBytes);
        var recreated = Array.ConvertAll(lostFiles, name => Path.Combine(_folder.Path, name));
        Array.ForEach(recreated, File.Delete);
        StartGame();
        GameProcess.Stop();
        // Puts the newly created versions among the older files of the backup. Reading them also
        // fails the test if the game hasn't created them again.
        foreach (var path in recreated)
            backup[path] = File.ReadAllBytes(path);
        ReplaceFiles(backup);
        StartGame();
        Assert.Equal(id, Player.UID);
        // The list is never cleared here, so this also covers the start without the lost files.
        Assert.Empty(_shownErrors);
    }

    public override Task<bool> OpenErrorDialogAsync(string title, string message, string okText, string? cancelText, CancellationToken ct)
    {
        _shownErrors.Add(message);
        _fixProblem();
        return Task.FromResult(true);
    }

    public void Dispose()
    {
        // The game is stopped first because it may still hold files open in the folder that is
        // deleted last. Stop must also cope with a game that a test has already stopped.
        GameProcess.Stop();
        Current = _originalBridge;
        _folder.Dispose();
    }

    private void StartGame(string context = "")
    {
        GameProcess.Start();
        HeadlessHost.RunUntilCompleted(GameManager.Instance.Initialize());
        // Checked on each start, so a failed initialization is reported with its damage and
        // messages instead of failing later on a missing player.
        Assert.True(GameManager.Instance.IsInitialized, $"{context}, shown errors: {string.Join(" | ", _shownErrors)}");
    }

    private void ReplaceFiles(Dictionary<string, byte[]> files)
    {
        // Deletes the whole folder instead of overwriting files, since files that the game has
        // added meanwhile could help it recover and hide a failure.
        Directory.Delete(_folder.Path, recursive: true);
        foreach (var (path, bytes) in files)
        {
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.WriteAllBytes(path, bytes);
        }
    }

    private static FileStream? DamageFile(Damage damage, string path)
    {
        var bytes = File.ReadAllBytes(path);
        switch (damage)
        {
            case Damage.Missing:
                File.Delete(path);
                break;
            case Damage.Truncated:
                File.WriteAllBytes(path, bytes[..(bytes.Length / 2)]);
                break;
            // An empty file has no byte to change, so it skips this case and stays as it is.
            case Damage.OneByteChanged when bytes.Length > 0:
                // Flips a single bit, so the byte always differs from before while the length
                // stays the same. In a file of 100 bytes this is the byte at index 33.
                bytes[bytes.Length / 3] ^= 4;
                File.WriteAllBytes(path, bytes);
                break;
            case Damage.Locked:
                // FileShare.None refuses other attempts to open the file until the caller disposes
                // the stream. The other kinds of damage need no cleanup and return null.
                return new FileStream(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
        }
        return null;
    }
}
