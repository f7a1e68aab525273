using System.Text;
using Emberwatch.Server.Persistence;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Emberwatch.Server.Tests;

/// <summary>Damages the database with the players' progress, as a faulty disk, a crash or a curious user might.</summary>
public sealed class DamageTests : IDisposable
{
    private const string Tale = "INSERT INTO users (server_id, public_id, created) VALUES ($1, $2, 0)";

    private readonly string _folder = Directory.CreateTempSubdirectory("emberwatch-").FullName;

    private string File => Path.Combine(_folder, "players.db");

    [Theory]
    [InlineData("")]
    [InlineData(".copy")]
    public async Task One_damaged_file_loses_nothing(string ending)
    {
        using (var db = new Database(File, static _ => { }))
            for (var i = 0; i < 40; i++)
                await Write(db, i);
        var whole = await System.IO.File.ReadAllBytesAsync(File + ending);
        var other = await System.IO.File.ReadAllBytesAsync(ending.Length == 0 ? File + ".copy" : File);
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
            await System.IO.File.WriteAllBytesAsync(ending.Length == 0 ? File + ".copy" : File, other);
            if (round == 3)
                System.IO.File.Delete(File + ending);
            else
                await System.IO.File.WriteAllBytesAsync(File + ending, bytes);

            using var db = new Database(File, static _ => { });
            Assert.Equal(40, Known(db));
        }
    }

    [Theory]
    [InlineData(null)]
    [InlineData("")]
    [InlineData("nothing that anybody could read")]
    public async Task With_the_file_gone_the_copy_is_never_given_up(string? left)
    {
        using (var db = new Database(File, static _ => { }))
            await Write(db, 1);
        var copy = Bytes(File + ".copy");

        // If another program locks the copy, opening the database fails, so that the player can try again.
        Leave();
        using (new FileStream(File + ".copy", FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            Assert.Equal(DiskFault.Closed, DiskTrouble.Of(Assert.ThrowsAny<Exception>(() => new Database(File, static _ => { }))));
        using (var db = new Database(File, static _ => { }))
            Assert.Equal(1, Known(db));

        // A damaged copy is useless to the game, but must be kept: it may be repairable by hand.
        copy[copy.Length / 2] ^= 1;
        Leave();
        System.IO.File.WriteAllBytes(File + ".copy", copy);
        using (var db = new Database(File, static _ => { }))
            Assert.Equal((0, new Restored(null, IsKept: true)), (Known(db), db.Restored));
        Assert.Contains(Directory.GetFiles(_folder), it => Bytes(it).SequenceEqual(copy));

        void Leave()
        {
            System.IO.File.Delete(File);
            if (left is not null)
                System.IO.File.WriteAllText(File, left);
        }
    }

    [Fact]
    public async Task What_was_lost_is_told_until_the_player_has_read_it()
    {
        System.IO.File.WriteAllText(File, "nothing that anybody could read");
        for (var start = 0; start < 2; start++)
            using (var db = new Database(File, static _ => { }))
                Assert.Equal(new Restored(null, IsKept: true), db.Restored);
        using (var db = new Database(File, static _ => { }))
            await db.Transaction(() => Task.FromResult(db.ForgetLoss()));
        using var last = new Database(File, static _ => { });
        Assert.Null(last.Restored);
    }

    [Fact]
    public async Task A_loss_is_told_though_the_game_was_killed_while_it_mended_the_save()
    {
        byte[] log, copy;
        using (var db = new Database(File, static _ => { }))
        {
            await Write(db, 1);
            (log, copy) = (Bytes(File + "-wal"), Bytes(File + ".copy"));
        }
        var steps = 0;
        for (var isKilled = true; isKilled; steps++)
        {
            foreach (var file in Directory.GetFiles(_folder))
                System.IO.File.Delete(file);
            System.IO.File.WriteAllBytes(File + "-wal", log);
            System.IO.File.WriteAllBytes(File + ".copy", copy);
            var left = steps;
            isKilled = Record.Exception(() => new Database(File, _ => { if (left-- == 0) throw new OperationCanceledException(); }).Dispose()) is not null;
            PrivateFiles.Prepare(_folder);
            using var next = new Database(File, static _ => { });
            Assert.True(next.Restored?.From is not null, $"killed at step {steps}");
        }
        Assert.InRange(steps, 3, 10);
    }

    [Fact]
    public void Each_further_try_keeps_no_further_copy_of_a_damaged_log()
    {
        new Database(File, static _ => { }).Dispose();
        var log = new byte[5000];
        System.IO.File.Delete(File);
        System.IO.File.WriteAllBytes(File + "-wal", log);
        using (new FileStream(File + ".copy", FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            Assert.ThrowsAny<IOException>(() => new Database(File, static _ => { }));
        Thread.Sleep(1100); // file names contain the time in seconds
        new Database(File, static _ => { }).Dispose();
        Assert.Single(Directory.GetFiles(_folder), it => Bytes(it).SequenceEqual(log));
    }

    [Fact]
    public async Task A_folder_that_vanishes_while_the_game_runs_costs_nothing()
    {
        if (OperatingSystem.IsWindows())
            return; // open files can't be deleted there
        var warned = new TaskCompletionSource();
        var ends = false;
        using (var db = new Database(File, Disturb, () => warned.TrySetResult()))
        {
            await Write(db, 1);
            Directory.Delete(_folder, recursive: true);
            await System.IO.File.WriteAllTextAsync(_folder, "in the way");
            await Write(db, 2);
            await warned.Task.WaitAsync(TimeSpan.FromSeconds(60));
            System.IO.File.Delete(_folder);
            await Write(db, 3);
            ends = true;
        }
        using var again = new Database(File, static _ => { });
        Assert.Equal((3, null, false), (Known(again), again.Restored, ends));

        // Deletes the folder once more, right after the last repair.
        void Disturb(string line)
        {
            if (!ends || !line.Contains("holds."))
                return;
            ends = false;
            Directory.Delete(_folder, recursive: true);
        }
    }

    [Fact]
    public async Task A_copy_that_could_not_keep_up_never_stands_in_without_a_word()
    {
        using (var db = new Database(File, static _ => { }))
            await Write(db, 1);
        var inTheWay = Directory.CreateDirectory(File + ".copy.new");
        using (var db = new Database(File, static _ => { }))
            await Write(db, 2);
        inTheWay.Delete();
        System.IO.File.Delete(File);
        using (var db = new Database(File, static _ => { }))
        {
            Assert.Equal((1, true), (Known(db), db.Restored?.From is not null));
            await db.Transaction(() => Task.FromResult(db.ForgetLoss()));
        }
        System.IO.File.Delete(File);
        using var last = new Database(File, static _ => { });
        Assert.Equal((1, null), (Known(last), last.Restored)); // the copy is up to date again
    }

    [Fact]
    public async Task While_only_the_copy_can_not_be_renewed_nobody_is_warned()
    {
        var (failed, warnings) = (new TaskCompletionSource(), 0);
        using (var db = new Database(File, _ => failed.TrySetResult(), () => warnings++))
        {
            Directory.CreateDirectory(File + ".copy.new");
            await Write(db, 1);
            await failed.Task.WaitAsync(TimeSpan.FromSeconds(60));
            await db.Transaction(() => Task.FromResult(0)); // waits until the failed attempt has ended
            // Otherwise the log would grow and fill a disk that has no room for the copy.
            Assert.Equal(0, new FileInfo(File + "-wal").Length);
        }
        Assert.Equal(0, warnings);
    }

    [Fact]
    public async Task A_log_that_is_deleted_while_the_game_runs_is_made_anew()
    {
        if (OperatingSystem.IsWindows())
            return; // open files can't be deleted there
        var mended = new TaskCompletionSource();
        using var db = new Database(File, line => { if (line.Contains("holds.")) mended.TrySetResult(); });
        System.IO.File.Delete(File + "-wal");
        await Write(db, 1);
        await mended.Task.WaitAsync(TimeSpan.FromSeconds(60));
        await Write(db, 2);
        Assert.Equal((2, null, true), (Known(db), db.Restored, System.IO.File.Exists(File + "-wal")));
    }

    [Theory]
    [InlineData("")]
    [InlineData("-wal")]
    [InlineData("", ".copy")]
    [InlineData("", ".copy", "-wal")]
    public async Task Files_that_are_emptied_while_the_game_runs_take_nothing_with_them(params string[] endings)
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        using (var before = new Database(File, static _ => { }))
            for (var i = 0; i < 400; i++)
                await Write(before, i);
        var mended = new TaskCompletionSource();
        using (var db = new Database(File, line => { if (line.Contains("holds.")) mended.TrySetResult(); }))
        {
            await Write(db, 1000);
            Empty();
            await Write(db, 1001); // SQLite continues with the pages in its cache
            await mended.Task.WaitAsync(TimeSpan.FromSeconds(60));
            await Write(db, 1002);
            Empty(); // right before the game closes
        }
        using var again = new Database(File, static _ => { });
        Assert.Equal((403, null), (Known(again), again.Restored));

        void Empty()
        {
            foreach (var ending in endings)
                using (var file = System.IO.File.Open(File + ending, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
                    file.SetLength(0);
        }
    }

    [Fact]
    public async Task Whatever_is_done_to_the_file_while_the_game_runs_is_undone_when_it_ends()
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        using (var before = new Database(File, static _ => { }))
            await Write(before, 1);
        using (var db = new Database(File, static _ => { }))
        {
            using (var file = System.IO.File.Open(File, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
                file.SetLength(0);
            await Write(db, 2);
            using (var file = System.IO.File.Open(File, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
                file.Write(new byte[5000]);
        }
        using var again = new Database(File, static _ => { });
        Assert.Equal((2, null), (Known(again), again.Restored));
    }

    /// <summary>
    /// Earlier versions could copy damaged data: both files are damaged, but the checksum of the copy is valid.
    /// </summary>
    [Theory]
    [InlineData("document 150,", true)]
    [InlineData("CREATE TABLE users", false)]
    public async Task A_copy_that_was_sealed_with_damage_opens_as_far_as_it_can_be_read(string lost, bool isReadable)
    {
        using (var db = new Database(File, static _ => { }))
        {
            await Write(db, 1);
            for (var i = 100; i < 200; i++)
                await db.Transaction(() => Task.FromResult(db.Execute("INSERT INTO slots VALUES (1, $1, '', $2, 0)", $"{i}", $"document {i}," + new string('x', 300))));
        }
        SafeCopy.Read(File + ".copy", out var copy);
        var image = copy!.Image;
        image.AsSpan(image.AsSpan().IndexOf(Encoding.UTF8.GetBytes(lost)) / 4096 * 4096, 4096).Clear();
        copy.Write(File + ".copy");
        System.IO.File.WriteAllBytes(File, image);

        using (var db = new Database(File, static _ => { }))
        {
            Assert.Equal((isReadable ? 1 : 0, new Restored(isReadable ? copy.Saved : null, IsKept: true)), (Known(db), db.Restored));
            Assert.InRange(db.Value<long>("SELECT count(*) FROM slots"), isReadable ? 85 : 0, isReadable ? 99 : 0);
            await Write(db, 2);
        }
        using var again = new Database(File, static _ => { });
        Assert.Equal((isReadable ? 2 : 1, "ok"), (Known(again), again.Value<string>("PRAGMA integrity_check")));
    }

    [Theory]
    [InlineData("")]
    [InlineData("", "-wal")]
    public async Task A_long_text_that_SQLite_has_forgotten_does_not_end_in_zeros(params string[] emptied)
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        const string Insert = "INSERT INTO slots VALUES (1, '', '', $1, 0)";
        const string Change = "UPDATE slots SET data = $1";
        var text = new string('x', 4500);
        using (var before = new Database(File, static _ => { }))
        {
            await Write(before, 1);
            await before.Transaction(() => Task.FromResult(before.Execute(Insert, text)));
        }
        using var db = new Database(File, static _ => { });
        await Write(db, 2);
        await Assert.ThrowsAsync<TimeoutException>(() => db.Transaction<int>(() => throw new TimeoutException($"{db.Execute(Change, text + text)}")));
        Assert.Equal(text, db.Value<string>("SELECT data FROM slots")); // SQLite caches only the first page of the text
        foreach (var ending in emptied)
            using (var file = System.IO.File.Open(File + ending, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
                file.SetLength(0);
        db.Dispose();
        System.IO.File.Delete(File); // the copy must report the loss as well
        using var again = new Database(File, static _ => { });
        Assert.Equal((text, true), (again.Value<string>("SELECT data FROM slots"), again.Restored?.From is not null));
    }

    [Fact]
    public async Task A_save_without_the_newest_tables_opens()
    {
        using (var db = new Database(File, static _ => { }))
        {
            await Write(db, 1);
            db.Execute("DROP TABLE logins");
            db.Execute("DROP TABLE loss");
            db.Execute("PRAGMA user_version = 4");
        }
        using var again = new Database(File, static _ => { });
        Assert.Equal((1, 0, null), (Known(again), again.Value<long>("SELECT count(*) FROM logins"), again.Restored));
    }

    [Fact]
    public async Task A_byte_that_turns_in_the_log_of_a_killed_game_is_noticed()
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        var log = File + "-wal";
        byte[] file, frames, copy;
        using (var db = new Database(File, static _ => { }))
        {
            for (var i = 0; i < 10; i++)
                await Write(db, i);
            (file, frames, copy) = (Bytes(File), Bytes(log), Bytes(File + ".copy"));
        }
        for (var at = 0; at < frames.Length; at += frames.Length / 50)
        {
            System.IO.File.WriteAllBytes(File, file);
            System.IO.File.WriteAllBytes(File + ".copy", copy);
            var damaged = frames.ToArray();
            damaged[at] ^= 1;
            System.IO.File.WriteAllBytes(log, damaged);
            Restored? lost;
            using (var db = new Database(File, static _ => { }))
            {
                lost = db.Restored;
                Assert.True(Known(db) == 10 || lost?.From is not null && Directory.GetFiles(_folder).Any(it => Bytes(it).SequenceEqual(damaged)), $"{Known(db)} of 10, byte {at}");
            }
            using var next = new Database(File, static _ => { });
            Assert.Equal(lost, next.Restored);
        }
    }

    [Fact]
    public async Task A_document_that_is_damaged_after_a_crash_comes_back_from_the_copy()
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        const string Insert = "INSERT INTO slots VALUES (1, $1, '', $2, 0)";
        var text = new string('x', 900);
        using (var before = new Database(File, static _ => { }))
        {
            await Write(before, 1);
            for (var i = 0; i < 40; i++)
                await before.Transaction(() => Task.FromResult(before.Execute(Insert, $"{i}", text)));
        }
        var copy = Bytes(File + ".copy");
        byte[] file, log;
        using (var db = new Database(File, static _ => { }))
        {
            await db.Transaction(() => Task.FromResult(db.Execute(Insert, "new", text)));
            (file, log) = (Bytes(File), Bytes(File + "-wal"));
        }
        for (var at = 0; at < file.Length; at += 2900)
        {
            var damaged = file.ToArray();
            damaged.AsSpan(at, Math.Min(64, file.Length - at)).Clear();
            System.IO.File.WriteAllBytes(File, damaged);
            System.IO.File.WriteAllBytes(File + "-wal", log);
            System.IO.File.WriteAllBytes(File + ".copy", copy);
            using var db = new Database(File, static _ => { });
            Assert.Equal(db.Restored is null ? 41 : 40, db.Query("SELECT data FROM slots", static row => row.GetString(0)).Count(it => it == text));
        }
    }

    [Theory]
    [InlineData("-wal")]
    [InlineData(".copy")]
    public async Task What_a_damaged_log_has_cost_is_told_though_the_first_try_could_not_see_all(string held)
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        var log = File + "-wal";
        byte[] file, frames;
        using (var before = new Database(File, static _ => { }))
            for (var i = 0; i < 40; i++)
                await Write(before, i);
        var copy = Bytes(File + ".copy");
        using (var db = new Database(File, static _ => { }))
        {
            await Write(db, 100);
            (file, frames) = (Bytes(File), Bytes(log));
        }
        file.AsSpan(^4096..).Clear();
        frames[100] ^= 1;
        System.IO.File.WriteAllBytes(File, file);
        System.IO.File.WriteAllBytes(File + ".copy", copy);
        System.IO.File.WriteAllBytes(log, frames);
        using (new FileStream(File + held, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            Assert.ThrowsAny<Exception>(() => new Database(File, static _ => { }));
        using var next = new Database(File, static _ => { });
        Assert.Equal((40, true), (Known(next), next.Restored?.From is not null));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public async Task A_page_that_breaks_while_the_game_runs_leads_back_to_the_copy(int news)
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        using (var before = new Database(File, static _ => { }))
            for (var i = 0; i < 400; i++)
                await Write(before, i);
        using var db = new Database(File, static _ => { });
        for (var i = 0; i < news; i++)
            await Write(db, 500 + i);
        System.IO.File.WriteAllText(File + ".copy", "");
        // Clears SQLite's page cache, so that it has to read the damaged file.
        db.Execute("PRAGMA shrink_memory");
        using (var file = System.IO.File.Open(File, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
        {
            file.Position = 4096;
            file.Write(new byte[file.Length - 4096]);
        }
        await Assert.ThrowsAnyAsync<Exception>(() => Write(db, 1000));
        await Write(db, 1001);
        Assert.Equal((401, news > 0), (Known(db), db.Restored?.From is not null));
    }

    [Fact]
    public async Task A_repair_without_room_for_the_copy_holds_up_no_other_call()
    {
        // The file that records the loss is deleted during the repair as well.
        using var db = new Database(File, line => { if (line.Contains("holds.")) System.IO.File.Delete(File + ".loss"); });
        await Write(db, 1);
        var inTheWay = Directory.CreateDirectory($"{File}.fresh.new");
        await Assert.ThrowsAnyAsync<Exception>(Break);
        await Write(db, 2).WaitAsync(TimeSpan.FromSeconds(20));
        Assert.Equal((2, null), (Known(db), db.Restored));

        inTheWay.Delete();
        await Assert.ThrowsAsync<SqliteException>(Break);
        await Write(db, 3).WaitAsync(TimeSpan.FromSeconds(20));
        Assert.NotNull(db.Restored);

        Task<int> Break() => db.Transaction<int>(static () => throw new SqliteException("Seen on the disk.", raw.SQLITE_CORRUPT));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_save_that_is_disturbed_again_while_it_is_mended_loses_nothing(bool isFolderGone)
    {
        using (var before = new Database(File, static _ => { }))
            await Write(before, 1);
        var disturbed = false;
        using (var db = new Database(File, Disturb))
            await Assert.ThrowsAnyAsync<Exception>(() => db.Transaction<int>(static () => throw new SqliteException("Seen on the disk.", raw.SQLITE_CORRUPT)));
        using var again = new Database(File, static _ => { });
        Assert.Equal((true, 1, null), (disturbed, Known(again), again.Restored));

        // Called when the damaged file was moved away, but the repaired one isn't in its place yet.
        void Disturb(string line)
        {
            if (disturbed || !line.Contains("is kept as"))
                return;
            disturbed = true;
            if (isFolderGone)
                Directory.Delete(_folder, recursive: true);
            else
                System.IO.File.WriteAllText(File + ".fresh", "");
        }
    }

    [Fact]
    public async Task Damage_that_SQLite_reads_after_a_call_ended_half_way_stays_out_of_the_copy()
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        using (var before = new Database(File, static _ => { }))
            for (var i = 0; i < 40; i++)
                await Write(before, i);
        using (var db = new Database(File, static _ => { }))
        {
            using (var file = System.IO.File.Open(File, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
            {
                file.Position = file.Length - 16384; // in the table of players
                file.Write(new byte[16384]);
            }
            await Assert.ThrowsAsync<TimeoutException>(() => db.Transaction<int>(() => throw new TimeoutException($"{db.Execute("DELETE FROM users")}")));
        }
        using var again = new Database(File, static _ => { });
        Assert.Equal((40, "ok", null), (Known(again), again.Value<string>("PRAGMA integrity_check"), again.Restored));
    }

    [Fact]
    public async Task A_save_that_lies_elsewhere_is_mended_there()
    {
        if (OperatingSystem.IsWindows())
            return; // symbolic links require special rights there
        var elsewhere = Path.Combine(_folder, "elsewhere.db");
        System.IO.File.CreateSymbolicLink(File, elsewhere);
        using (var db = new Database(File, static _ => { }))
            await Write(db, 1);
        System.IO.File.WriteAllText(elsewhere, "");
        using var again = new Database(File, static _ => { });
        Assert.Equal((1, elsewhere), (Known(again), new FileInfo(File).LinkTarget));
    }

    [Fact]
    public void A_second_server_on_the_same_file_is_turned_away()
    {
        using var first = new Database(File, static _ => { });
        Assert.ThrowsAny<Exception>(() => new Database(File, static _ => { }));
        Assert.Equal(0, Known(first));
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private static Task<int> Write(Database db, int player) => db.Transaction(() => Task.FromResult(db.Execute(Tale, $"{player}", $"{player}" + new string('x', 500))));

    private static long Known(Database db) => db.Value<long>("SELECT count(*) FROM users");

    private static byte[] Bytes(string path)
    {
        using var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite);
        var bytes = new byte[file.Length];
        file.ReadExactly(bytes);
        return bytes;
    }
}
