namespace Emberwatch.Engine.Tests.Kernel;

public sealed class PreferencesTests : IDisposable
{
    private readonly string _originalFolder = Storage.Folder;
    private readonly string _folder = Directory.CreateTempSubdirectory("emberwatch-test").FullName;

    public PreferencesTests()
    {
        Storage.Folder = _folder;
        Preferences.Reload();
    }

    public void Dispose()
    {
        Preferences.Flush();
        Storage.Folder = _originalFolder;
        Preferences.Reload();
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public void Values_keep_their_type_after_a_restart()
    {
        Preferences.SetInt("int", 1);
        Preferences.SetFloat("float", 1);
        Preferences.SetText("date", "2026-01-01T00:00:00Z");
        Preferences.Reload();
        Assert.Equal((1, 1f, "2026-01-01T00:00:00Z"), (Preferences.GetInt("int"), Preferences.GetFloat("float"), Preferences.GetText("date")));
        Assert.Equal(7, Preferences.GetInt("float", 7));
    }

    [Fact]
    public void A_secret_survives_a_restart_and_can_be_decrypted_only_with_the_devices_key()
    {
        Preferences.SetSecret("token", "moth light");
        Preferences.Reload();
        Assert.True(Preferences.Has("token"));
        Assert.Equal("moth light", Preferences.GetText("token"));

        Assert.DoesNotContain("moth", File.ReadAllText(Path.Combine(_folder, "preferences.json")), StringComparison.Ordinal);
        var key = Path.Combine(_folder, "preferences.key");
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(key));
        File.Delete(key);
        Assert.Equal("none", Preferences.GetText("token", "none"));
        Preferences.SetSecret("token", "new");
        Assert.Equal("new", Preferences.GetText("token"));
    }

    [Theory]
    [InlineData("{\"a\": 1")]
    [InlineData("{\"a\": [1]}")]
    [InlineData("")]
    public void A_damaged_file_is_renamed_and_the_game_continues_with_defaults(string text)
    {
        File.WriteAllText(Path.Combine(_folder, "preferences.json"), text);
        Preferences.Reload();
        Assert.Equal(5, Preferences.GetInt("a", 5));
        Preferences.SetInt("b", 2);
        Preferences.Flush();
        var renamedFile = Assert.Single(Directory.GetFiles(_folder, "*.damaged-*"));
        Assert.Equal(text, File.ReadAllText(renamedFile));
    }

    [Fact]
    public void A_failed_write_is_retried()
    {
        var blockingFolder = Directory.CreateDirectory(Path.Combine(_folder, "preferences.json.new"));
        Preferences.SetInt("a", 1);
        Preferences.Flush();
        blockingFolder.Delete();
        Preferences.Reload();
        Assert.Equal(1, Preferences.GetInt("a"));
    }

    [Fact]
    public void Keychain_secrets_survive_a_null_entry_and_a_locked_file()
    {
        var path = Path.Combine(_folder, "keychain.json");
        Keychain.Set("identity", "moth light");
        File.WriteAllText(path, File.ReadAllText(path).Replace("{", "{ \"empty\": null,", StringComparison.Ordinal));
        Preferences.Reload();
        Assert.Equal((null, "moth light"), (Keychain.Get("empty"), Keychain.Get("identity")));

        using (new FileStream(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            Preferences.Reload();
            Keychain.Set("identity", "for today");
            Assert.Equal("for today", Keychain.Get("identity"));
        }
        Preferences.Reload();
        Assert.Equal("moth light", Keychain.Get("identity"));
    }
}
