using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>
/// Damages the player's data folder between two starts. The game must restore the progress or tell the player what was lost.
/// </summary>
public sealed class FolderTests : NetShell, IDisposable
{
    private readonly PlayerFolder _folder = new();
    private readonly List<string> _told = [];
    private readonly NetShell _before = Current;
    private Action _mends = static () => { };

    public FolderTests()
    {
        Current = this;
        Project.Load();
        ServerManager.Server = new PlayerServer();
    }

    private enum Harm
    {
        Missing,
        Cut,
        OneByte,
        Unreadable,
    }

    [Fact]
    public void Whatever_happens_to_a_file_the_player_finds_what_he_owned()
    {
        Start();
        var id = Player.UID;
        Player.Currency.Add(new ItemData(CurrencyKey.Gold, 12_345));
        HeadlessHost.Finish(Player.DbContext.SaveChanges(false));
        var gold = Player.Currency.Get(CurrencyKey.Gold);
        Machine.CloseGame();
        var whole = Directory.GetFiles(_folder.Path, "*", SearchOption.AllDirectories).ToDictionary(static path => path, File.ReadAllBytes);
        Assert.Contains(whole.Keys, static path => path.EndsWith("players.db", StringComparison.Ordinal));

        foreach (var path in whole.Keys)
            foreach (var harm in Enum.GetValues<Harm>())
            {
                if (harm == Harm.Unreadable && OperatingSystem.IsWindows())
                    continue; // Windows doesn't let the game rename a locked file
                Put(whole);
                using var held = Do(harm, path);
                _mends = () => held?.Dispose(); // before retrying, the player closes the program that locks the file
                _told.Clear();
                Start($"{harm} {Path.GetFileName(path)}");
                Assert.True(Player.UID == id && Player.Currency.Get(CurrencyKey.Gold) == gold, $"{harm} {Path.GetFileName(path)}: {Player.UID}, {Player.Currency.Get(CurrencyKey.Gold)} gold, told: {string.Join(" | ", _told)}");
                Machine.CloseGame();
            }
    }

    [Theory]
    [InlineData(true, "players.db.copy")]
    [InlineData(false, "preferences.json", "preferences.key")]
    [InlineData(false)]
    public void With_most_of_it_gone_he_finds_the_same_or_hears_that_it_is_lost(bool isThere, params string[] left)
    {
        Start();
        var id = Player.UID;
        Machine.CloseGame();
        foreach (var path in Directory.GetFiles(_folder.Path, "*", SearchOption.AllDirectories))
            if (!left.Contains(Path.GetFileName(path)))
                File.Delete(path);
        Start();
        Assert.Equal(isThere, Player.UID == id);
        Assert.Equal(left.Length > 0 && !isThere ? [GetLocalizedString("ui_popup_save_gone")] : [], _told);
    }

    [Fact]
    public void Who_makes_room_as_he_is_asked_comes_back_to_his_own_account()
    {
        Start();
        var id = Player.UID;
        Machine.CloseGame();
        var key = Path.Combine(_folder.Path, "preferences.key");
        File.Delete(key);
        var inTheWay = Directory.CreateDirectory(key + ".new");
        _mends = inTheWay.Delete;
        Start();
        Assert.Equal(id, Player.UID);
        Assert.Single(_told);
    }

    /// <summary>
    /// The backup is restored, but the given files keep the newer version that the game has created since. The restored services
    /// don't know that version.
    /// </summary>
    [Theory]
    [InlineData("preferences.json")]
    [InlineData("preferences.json", "keychain.json")]
    public void Services_from_a_backup_know_whose_game_it_is(params string[] lost)
    {
        Start();
        var id = Player.UID;
        Machine.CloseGame();
        var backup = Directory.GetFiles(_folder.Path, "*", SearchOption.AllDirectories).ToDictionary(static path => path, File.ReadAllBytes);
        var made = Array.ConvertAll(lost, name => Path.Combine(_folder.Path, name));
        Array.ForEach(made, File.Delete);
        Start();
        Machine.CloseGame();
        foreach (var path in made)
            backup[path] = File.ReadAllBytes(path);
        Put(backup);
        Start();
        Assert.Equal(id, Player.UID);
        Assert.Empty(_told);
    }

    public override Task<bool> OpenErrorDialogAsync(string title, string message, string okText, string? cancelText, CancellationToken ct)
    {
        _told.Add(message);
        _mends();
        return Task.FromResult(true);
    }

    public void Dispose()
    {
        Machine.CloseGame();
        Current = _before;
        _folder.Dispose();
    }

    private void Start(string harm = "")
    {
        Machine.OpenGame();
        HeadlessHost.Finish(GameManager.Instance.Initialize());
        Assert.True(GameManager.Instance.IsInitialized, $"{harm}, told: {string.Join(" | ", _told)}");
    }

    private void Put(Dictionary<string, byte[]> files)
    {
        Directory.Delete(_folder.Path, recursive: true);
        foreach (var (path, bytes) in files)
        {
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.WriteAllBytes(path, bytes);
        }
    }

    private static FileStream? Do(Harm harm, string path)
    {
        var bytes = File.ReadAllBytes(path);
        switch (harm)
        {
            case Harm.Missing:
                File.Delete(path);
                break;
            case Harm.Cut:
                File.WriteAllBytes(path, bytes[..(bytes.Length / 2)]);
                break;
            case Harm.OneByte when bytes.Length > 0:
                bytes[bytes.Length / 3] ^= 4;
                File.WriteAllBytes(path, bytes);
                break;
            case Harm.Unreadable:
                return new FileStream(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
        }
        return null;
    }
}
