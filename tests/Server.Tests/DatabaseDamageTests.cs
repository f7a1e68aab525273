using System.Text;
using Emberwatch.Server.Persistence;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Emberwatch.Server.Tests;

/// <summary>Damages the database with the players' progress, as a faulty disk, a crash or a curious user might.</summary>
public sealed class DatabaseDamageTests : IDisposable
{
    private const string InsertPlayer = "INSERT INTO users (server_id, public_id, created) VALUES ($1, $2, 0)";

    private readonly string _folder = Directory.CreateTempSubdirectory("emberwatch-").FullName;

    private string DatabasePath => Path.Combine(_folder, "players.db");

    [Theory]
    [InlineData("")]
    [InlineData(".copy")]
    public async Task Damage_to_either_the_database_or_its_copy_loses_nothing(string ending)
    {
        using (var db = new Database(DatabasePath, static _ => { }))
            for (var i = 0; i < 40; i++)
                await AddPlayer(db, i);
        var whole = await System.IO.File.ReadAllBytesAsync(DatabasePath + ending);
        var other = await System.IO.File.ReadAllBytesAsync(ending.Length == 0 ? DatabasePath + ".copy" : DatabasePath);
        var chance = new Random(5);
        for (var round = 0; round < 60; round++)
        {
            var bytes = whole.ToArray();
            switch (round % 4)
            {
                case 0:
                    bytes[chance.Next(bytes.Length)] ^= 16;
                    break;
                case 1:
                    bytes.AsSpan(chance.Next(bytes.Length / 4096) * 4096, 4096).Clear();
                    break;
                case 2:
                    bytes = bytes[..chance.Next(bytes.Length)];
                    break;
                default:
                    bytes = [];
                    break;
            }
            await System.IO.File.WriteAllBytesAsync(ending.Length == 0 ? DatabasePath + ".copy" : DatabasePath, other);
            if (round == 3)
                System.IO.File.Delete(DatabasePath + ending);
            else
                await System.IO.File.WriteAllBytesAsync(DatabasePath + ending, bytes);

            using var db = new Database(DatabasePath, static _ => { });
            Assert.Equal(40, CountPlayers(db));
        }
    }

    [Theory]
    [InlineData(null)]
    [InlineData("")]
    [InlineData("nothing that anybody could read")]
    public async Task Without_the_database_its_copy_is_never_deleted(string? left)
    {
        using (var db = new Database(DatabasePath, static _ => { }))
            await AddPlayer(db, 1);
        var copy = ReadBytes(DatabasePath + ".copy");

        // If another program locks the copy, opening the database fails, so that the player can try again.
        Leave();
        using (new FileStream(DatabasePath + ".copy", FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            Assert.Equal(DiskFault.Closed, DiskTrouble.Of(Assert.ThrowsAny<Exception>(() => new Database(DatabasePath, static _ => { }))));
        using (var db = new Database(DatabasePath, static _ => { }))
            Assert.Equal(1, CountPlayers(db));

        // A damaged copy is useless to the game, but must be kept: it may be repairable by hand.
        copy[copy.Length / 2] ^= 1;
        Leave();
        System.IO.File.WriteAllBytes(DatabasePath + ".copy", copy);
        using (var db = new Database(DatabasePath, static _ => { }))
            Assert.Equal((0, new Restored(null, IsKept: true)), (CountPlayers(db), db.Restored));
        Assert.Contains(Directory.GetFiles(_folder), it => ReadBytes(it).SequenceEqual(copy));

        void Leave()
        {
            System.IO.File.Delete(DatabasePath);
            if (left is not null)
                System.IO.File.WriteAllText(DatabasePath, left);
        }
    }

    [Fact]
    public async Task A_loss_is_reported_until_the_player_has_seen_it()
    {
        System.IO.File.WriteAllText(DatabasePath, "nothing that anybody could read");
        for (var start = 0; start < 2; start++)
            using (var db = new Database(DatabasePath, static _ => { }))
                Assert.Equal(new Restored(null, IsKept: true), db.Restored);
        using (var db = new Database(DatabasePath, static _ => { }))
            await db.Transaction(() => Task.FromResult(db.ForgetLoss()));
        using var last = new Database(DatabasePath, static _ => { });
        Assert.Null(last.Restored);
    }

    [Fact]
    public async Task A_loss_is_reported_even_if_the_game_was_killed_during_the_repair()
    {
        byte[] log, copy;
        using (var db = new Database(DatabasePath, static _ => { }))
        {
            await AddPlayer(db, 1);
            (log, copy) = (ReadBytes(DatabasePath + "-wal"), ReadBytes(DatabasePath + ".copy"));
        }
        var steps = 0;
        for (var isKilled = true; isKilled; steps++)
        {
            foreach (var file in Directory.GetFiles(_folder))
                System.IO.File.Delete(file);
            System.IO.File.WriteAllBytes(DatabasePath + "-wal", log);
            System.IO.File.WriteAllBytes(DatabasePath + ".copy", copy);
            var left = steps;
            isKilled = Record.Exception(() => new Database(DatabasePath, _ => { if (left-- == 0) throw new OperationCanceledException(); }).Dispose()) is not null;
            PrivateFiles.PrepareFolder(_folder);
            using var next = new Database(DatabasePath, static _ => { });
            Assert.True(next.Restored?.From is not null, $"killed at step {steps}");
        }
        Assert.InRange(steps, 3, 10);
    }

    [Fact]
    public void Repeated_attempts_keep_a_single_copy_of_a_damaged_log()
    {
        new Database(DatabasePath, static _ => { }).Dispose();
        var log = new byte[5000];
        System.IO.File.Delete(DatabasePath);
        System.IO.File.WriteAllBytes(DatabasePath + "-wal", log);
        using (new FileStream(DatabasePath + ".copy", FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            Assert.ThrowsAny<IOException>(() => new Database(DatabasePath, static _ => { }));
        Thread.Sleep(1100); // file names contain the time in seconds
        new Database(DatabasePath, static _ => { }).Dispose();
        Assert.Single(Directory.GetFiles(_folder), it => ReadBytes(it).SequenceEqual(log));
    }

    [Fact]
    public async Task Deleting_the_folder_while_the_game_runs_loses_nothing()
    {
        if (OperatingSystem.IsWindows())
            return; // open files can't be deleted there
        var warned = new TaskCompletionSource();
        var ends = false;
        using (var db = new Database(DatabasePath, Disturb, () => warned.TrySetResult()))
        {
            await AddPlayer(db, 1);
            Directory.Delete(_folder, recursive: true);
            await System.IO.File.WriteAllTextAsync(_folder, "in the way");
            await AddPlayer(db, 2);
            await warned.Task.WaitAsync(TimeSpan.FromSeconds(60));
            System.IO.File.Delete(_folder);
            await AddPlayer(db, 3);
            ends = true;
        }
        using var again = new Database(DatabasePath, static _ => { });
        Assert.Equal((3, null, false), (CountPlayers(again), again.Restored, ends));

        // Deletes the folder once more, right after the last repair.
        void Disturb(string line)
        {
            if (!ends || !line.Contains("continuing with the state"))
                return;
            ends = false;
            Directory.Delete(_folder, recursive: true);
        }
    }

    [Fact]
    public async Task Restoring_an_outdated_copy_is_reported_as_a_loss()
    {
        using (var db = new Database(DatabasePath, static _ => { }))
            await AddPlayer(db, 1);
        var inTheWay = Directory.CreateDirectory(DatabasePath + ".copy.new");
        using (var db = new Database(DatabasePath, static _ => { }))
            await AddPlayer(db, 2);
        inTheWay.Delete();
        System.IO.File.Delete(DatabasePath);
        using (var db = new Database(DatabasePath, static _ => { }))
        {
            Assert.Equal((1, true), (CountPlayers(db), db.Restored?.From is not null));
            await db.Transaction(() => Task.FromResult(db.ForgetLoss()));
        }
        System.IO.File.Delete(DatabasePath);
        using var last = new Database(DatabasePath, static _ => { });
        Assert.Equal((1, null), (CountPlayers(last), last.Restored)); // the copy is up to date again
    }

    [Fact]
    public async Task The_player_isnt_warned_if_only_the_copy_cant_be_written()
    {
        var (failed, warnings) = (new TaskCompletionSource(), 0);
        using (var db = new Database(DatabasePath, _ => failed.TrySetResult(), () => warnings++))
        {
            Directory.CreateDirectory(DatabasePath + ".copy.new");
            await AddPlayer(db, 1);
            await failed.Task.WaitAsync(TimeSpan.FromSeconds(60));
            await db.Transaction(() => Task.FromResult(0)); // waits until the failed attempt has ended
            // Otherwise the log would grow and fill a disk that has no room for the copy.
            Assert.Equal(0, new FileInfo(DatabasePath + "-wal").Length);
        }
        Assert.Equal(0, warnings);
    }

    [Fact]
    public async Task A_log_deleted_while_the_game_runs_is_recreated()
    {
        if (OperatingSystem.IsWindows())
            return; // open files can't be deleted there
        var mended = new TaskCompletionSource();
        using var db = new Database(DatabasePath, line => { if (line.Contains("continuing with the state")) mended.TrySetResult(); });
        System.IO.File.Delete(DatabasePath + "-wal");
        await AddPlayer(db, 1);
        await mended.Task.WaitAsync(TimeSpan.FromSeconds(60));
        await AddPlayer(db, 2);
        Assert.Equal((2, null, true), (CountPlayers(db), db.Restored, System.IO.File.Exists(DatabasePath + "-wal")));
    }

    [Theory]
    [InlineData("")]
    [InlineData("-wal")]
    [InlineData("", ".copy")]
    [InlineData("", ".copy", "-wal")]
    public async Task Files_emptied_while_the_game_runs_are_restored_without_loss(params string[] endings)
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        using (var before = new Database(DatabasePath, static _ => { }))
            for (var i = 0; i < 400; i++)
                await AddPlayer(before, i);
        var mended = new TaskCompletionSource();
        using (var db = new Database(DatabasePath, line => { if (line.Contains("continuing with the state")) mended.TrySetResult(); }))
        {
            await AddPlayer(db, 1000);
            Empty();
            await AddPlayer(db, 1001); // SQLite continues with the pages in its cache
            await mended.Task.WaitAsync(TimeSpan.FromSeconds(60));
            await AddPlayer(db, 1002);
            Empty(); // right before the game closes
        }
        using var again = new Database(DatabasePath, static _ => { });
        Assert.Equal((403, null), (CountPlayers(again), again.Restored));

        void Empty()
        {
            foreach (var ending in endings)
                using (var file = System.IO.File.Open(DatabasePath + ending, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
                    file.SetLength(0);
        }
    }

    [Fact]
    public async Task Damage_done_to_the_file_while_the_game_runs_is_repaired_when_it_closes()
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        using (var before = new Database(DatabasePath, static _ => { }))
            await AddPlayer(before, 1);
        using (var db = new Database(DatabasePath, static _ => { }))
        {
            using (var file = System.IO.File.Open(DatabasePath, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
                file.SetLength(0);
            await AddPlayer(db, 2);
            using (var file = System.IO.File.Open(DatabasePath, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
                file.Write(new byte[5000]);
        }
        using var again = new Database(DatabasePath, static _ => { });
        Assert.Equal((2, null), (CountPlayers(again), again.Restored));
    }

    /// <summary>
    /// Earlier versions could copy damaged data: both files are damaged, but the checksum of the copy is valid.
    /// </summary>
    [Theory]
    [InlineData("document 150,", true)]
    [InlineData("CREATE TABLE users", false)]
    public async Task A_damaged_copy_with_a_valid_checksum_is_restored_as_far_as_it_is_readable(string lost, bool isReadable)
    {
        using (var db = new Database(DatabasePath, static _ => { }))
        {
            await AddPlayer(db, 1);
            for (var i = 100; i < 200; i++)
                await db.Transaction(() => Task.FromResult(db.Execute("INSERT INTO slots VALUES (1, $1, '', $2, 0)", $"{i}", $"document {i}," + new string('x', 300))));
        }
        SafeCopy.Read(DatabasePath + ".copy", out var copy);
        var image = copy!.Image;
        image.AsSpan(image.AsSpan().IndexOf(Encoding.UTF8.GetBytes(lost)) / 4096 * 4096, 4096).Clear();
        copy.Write(DatabasePath + ".copy");
        System.IO.File.WriteAllBytes(DatabasePath, image);

        using (var db = new Database(DatabasePath, static _ => { }))
        {
            Assert.Equal((isReadable ? 1 : 0, new Restored(isReadable ? copy.Saved : null, IsKept: true)), (CountPlayers(db), db.Restored));
            Assert.InRange(db.Value<long>("SELECT count(*) FROM slots"), isReadable ? 85 : 0, isReadable ? 99 : 0);
            await AddPlayer(db, 2);
        }
        using var again = new Database(DatabasePath, static _ => { });
        Assert.Equal((isReadable ? 2 : 1, "ok"), (CountPlayers(again), again.Value<string>("PRAGMA integrity_check")));
    }

    [Theory]
    [InlineData("")]
    [InlineData("", "-wal")]
    public async Task A_long_text_outside_of_SQLites_cache_is_never_restored_as_zeros(params string[] emptied)
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        const string Insert = "INSERT INTO slots VALUES (1, '', '', $1, 0)";
        const string Change = "UPDATE slots SET data = $1";
        var text = new string('x', 4500);
        using (var before = new Database(DatabasePath, static _ => { }))
        {
            await AddPlayer(before, 1);
            await before.Transaction(() => Task.FromResult(before.Execute(Insert, text)));
        }
        using var db = new Database(DatabasePath, static _ => { });
        await AddPlayer(db, 2);
        await Assert.ThrowsAsync<TimeoutException>(() => db.Transaction<int>(() => throw new TimeoutException($"{db.Execute(Change, text + text)}")));
        Assert.Equal(text, db.Value<string>("SELECT data FROM slots")); // SQLite caches only the first page of the text
        foreach (var ending in emptied)
            using (var file = System.IO.File.Open(DatabasePath + ending, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
                file.SetLength(0);
        db.Dispose();
        System.IO.File.Delete(DatabasePath); // the copy must report the loss as well
        using var again = new Database(DatabasePath, static _ => { });
        Assert.Equal((text, true), (again.Value<string>("SELECT data FROM slots"), again.Restored?.From is not null));
    }

    [Fact]
    public async Task A_database_without_the_newest_tables_can_be_opened()
    {
        using (var db = new Database(DatabasePath, static _ => { }))
        {
            await AddPlayer(db, 1);
            db.Execute("DROP TABLE logins");
            db.Execute("DROP TABLE loss");
            db.Execute("PRAGMA user_version = 4");
        }
        using var again = new Database(DatabasePath, static _ => { });
        Assert.Equal((1, 0, null), (CountPlayers(again), again.Value<long>("SELECT count(*) FROM logins"), again.Restored));
    }

    [Fact]
    public async Task A_changed_byte_in_the_log_of_a_killed_game_is_detected()
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        var log = DatabasePath + "-wal";
        byte[] file, frames, copy;
        using (var db = new Database(DatabasePath, static _ => { }))
        {
            for (var i = 0; i < 10; i++)
                await AddPlayer(db, i);
            (file, frames, copy) = (ReadBytes(DatabasePath), ReadBytes(log), ReadBytes(DatabasePath + ".copy"));
        }
        for (var at = 0; at < frames.Length; at += frames.Length / 50)
        {
            System.IO.File.WriteAllBytes(DatabasePath, file);
            System.IO.File.WriteAllBytes(DatabasePath + ".copy", copy);
            var damaged = frames.ToArray();
            damaged[at] ^= 1;
            System.IO.File.WriteAllBytes(log, damaged);
            Restored? lost;
            using (var db = new Database(DatabasePath, static _ => { }))
            {
                lost = db.Restored;
                Assert.True(CountPlayers(db) == 10 || lost?.From is not null && Directory.GetFiles(_folder).Any(it => ReadBytes(it).SequenceEqual(damaged)), $"{CountPlayers(db)} of 10, byte {at}");
            }
            using var next = new Database(DatabasePath, static _ => { });
            Assert.Equal(lost, next.Restored);
        }
    }

    [Fact]
    public async Task A_document_damaged_after_a_crash_is_restored_from_the_copy()
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        const string Insert = "INSERT INTO slots VALUES (1, $1, '', $2, 0)";
        var text = new string('x', 900);
        using (var before = new Database(DatabasePath, static _ => { }))
        {
            await AddPlayer(before, 1);
            for (var i = 0; i < 40; i++)
                await before.Transaction(() => Task.FromResult(before.Execute(Insert, $"{i}", text)));
        }
        var copy = ReadBytes(DatabasePath + ".copy");
        byte[] file, log;
        using (var db = new Database(DatabasePath, static _ => { }))
        {
            await db.Transaction(() => Task.FromResult(db.Execute(Insert, "new", text)));
            (file, log) = (ReadBytes(DatabasePath), ReadBytes(DatabasePath + "-wal"));
        }
        for (var at = 0; at < file.Length; at += 2900)
        {
            var damaged = file.ToArray();
            damaged.AsSpan(at, Math.Min(64, file.Length - at)).Clear();
            System.IO.File.WriteAllBytes(DatabasePath, damaged);
            System.IO.File.WriteAllBytes(DatabasePath + "-wal", log);
            System.IO.File.WriteAllBytes(DatabasePath + ".copy", copy);
            using var db = new Database(DatabasePath, static _ => { });
            Assert.Equal(db.Restored is null ? 41 : 40, db.Query("SELECT data FROM slots", static row => row.GetString(0)).Count(it => it == text));
        }
    }

    [Theory]
    [InlineData("-wal")]
    [InlineData(".copy")]
    public async Task The_loss_from_a_damaged_log_is_reported_even_if_the_first_repair_failed(string held)
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        var log = DatabasePath + "-wal";
        byte[] file, frames;
        using (var before = new Database(DatabasePath, static _ => { }))
            for (var i = 0; i < 40; i++)
                await AddPlayer(before, i);
        var copy = ReadBytes(DatabasePath + ".copy");
        using (var db = new Database(DatabasePath, static _ => { }))
        {
            await AddPlayer(db, 100);
            (file, frames) = (ReadBytes(DatabasePath), ReadBytes(log));
        }
        file.AsSpan(^4096..).Clear();
        frames[100] ^= 1;
        System.IO.File.WriteAllBytes(DatabasePath, file);
        System.IO.File.WriteAllBytes(DatabasePath + ".copy", copy);
        System.IO.File.WriteAllBytes(log, frames);
        using (new FileStream(DatabasePath + held, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            Assert.ThrowsAny<Exception>(() => new Database(DatabasePath, static _ => { }));
        using var next = new Database(DatabasePath, static _ => { });
        Assert.Equal((40, true), (CountPlayers(next), next.Restored?.From is not null));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public async Task Pages_damaged_while_the_game_runs_are_restored_from_the_copy(int news)
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        using (var before = new Database(DatabasePath, static _ => { }))
            for (var i = 0; i < 400; i++)
                await AddPlayer(before, i);
        using var db = new Database(DatabasePath, static _ => { });
        for (var i = 0; i < news; i++)
            await AddPlayer(db, 500 + i);
        System.IO.File.WriteAllText(DatabasePath + ".copy", "");
        // Clears SQLite's page cache, so that it has to read the damaged file.
        db.Execute("PRAGMA shrink_memory");
        using (var file = System.IO.File.Open(DatabasePath, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
        {
            file.Position = 4096;
            file.Write(new byte[file.Length - 4096]);
        }
        await Assert.ThrowsAnyAsync<Exception>(() => AddPlayer(db, 1000));
        await AddPlayer(db, 1001);
        Assert.Equal((401, news > 0), (CountPlayers(db), db.Restored?.From is not null));
    }

    [Fact]
    public async Task A_failed_repair_doesnt_block_other_calls()
    {
        // The file that records the loss is deleted during the repair as well.
        using var db = new Database(DatabasePath, line => { if (line.Contains("continuing with the state")) System.IO.File.Delete(DatabasePath + ".loss"); });
        await AddPlayer(db, 1);
        var inTheWay = Directory.CreateDirectory($"{DatabasePath}.fresh.new");
        await Assert.ThrowsAnyAsync<Exception>(Break);
        await AddPlayer(db, 2).WaitAsync(TimeSpan.FromSeconds(20));
        Assert.Equal((2, null), (CountPlayers(db), db.Restored));

        inTheWay.Delete();
        await Assert.ThrowsAsync<SqliteException>(Break);
        await AddPlayer(db, 3).WaitAsync(TimeSpan.FromSeconds(20));
        Assert.NotNull(db.Restored);

        Task<int> Break() => db.Transaction<int>(static () => throw new SqliteException("Seen on the disk.", raw.SQLITE_CORRUPT));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task New_damage_during_a_repair_loses_nothing(bool isFolderGone)
    {
        using (var before = new Database(DatabasePath, static _ => { }))
            await AddPlayer(before, 1);
        var disturbed = false;
        using (var db = new Database(DatabasePath, Disturb))
            await Assert.ThrowsAnyAsync<Exception>(() => db.Transaction<int>(static () => throw new SqliteException("Seen on the disk.", raw.SQLITE_CORRUPT)));
        using var again = new Database(DatabasePath, static _ => { });
        Assert.Equal((true, 1, null), (disturbed, CountPlayers(again), again.Restored));

        // Called when the damaged file was moved away, but the repaired one isn't in its place yet.
        void Disturb(string line)
        {
            if (disturbed || !line.StartsWith("Renamed ", StringComparison.Ordinal))
                return;
            disturbed = true;
            if (isFolderGone)
                Directory.Delete(_folder, recursive: true);
            else
                System.IO.File.WriteAllText(DatabasePath + ".fresh", "");
        }
    }

    [Fact]
    public async Task Damage_that_SQLite_reads_during_a_rollback_isnt_written_to_the_copy()
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        using (var before = new Database(DatabasePath, static _ => { }))
            for (var i = 0; i < 40; i++)
                await AddPlayer(before, i);
        using (var db = new Database(DatabasePath, static _ => { }))
        {
            using (var file = System.IO.File.Open(DatabasePath, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
            {
                file.Position = file.Length - 16384; // in the table of players
                file.Write(new byte[16384]);
            }
            await Assert.ThrowsAsync<TimeoutException>(() => db.Transaction<int>(() => throw new TimeoutException($"{db.Execute("DELETE FROM users")}")));
        }
        using var again = new Database(DatabasePath, static _ => { });
        Assert.Equal((40, "ok", null), (CountPlayers(again), again.Value<string>("PRAGMA integrity_check"), again.Restored));
    }

    [Fact]
    public async Task A_database_behind_a_symbolic_link_is_repaired_in_place()
    {
        if (OperatingSystem.IsWindows())
            return; // symbolic links require special rights there
        var elsewhere = Path.Combine(_folder, "elsewhere.db");
        System.IO.File.CreateSymbolicLink(DatabasePath, elsewhere);
        using (var db = new Database(DatabasePath, static _ => { }))
            await AddPlayer(db, 1);
        System.IO.File.WriteAllText(elsewhere, "");
        using var again = new Database(DatabasePath, static _ => { });
        Assert.Equal((1, elsewhere), (CountPlayers(again), new FileInfo(DatabasePath).LinkTarget));
    }

    [Fact]
    public void A_second_server_cant_open_the_same_database()
    {
        using var first = new Database(DatabasePath, static _ => { });
        Assert.ThrowsAny<Exception>(() => new Database(DatabasePath, static _ => { }));
        Assert.Equal(0, CountPlayers(first));
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private static Task<int> AddPlayer(Database db, int player) => db.Transaction(() => Task.FromResult(db.Execute(InsertPlayer, $"{player}", $"{player}" + new string('x', 500))));

    private static long CountPlayers(Database db) => db.Value<long>("SELECT count(*) FROM users");

    private static byte[] ReadBytes(string path)
    {
        using var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite);
        var bytes = new byte[file.Length];
        file.ReadExactly(bytes);
        return bytes;
    }
}
