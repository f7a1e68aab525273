using Emberwatch.Server.Persistence;
using Microsoft.Data.Sqlite;

namespace Emberwatch.Server.Tests;

/// <summary>Damages the database with the players' progress, as a faulty disk, a crash or a curious user might.</summary>
public sealed class DatabaseDamageTests : IDisposable
{
    private const string InsertPlayerSql = "INSERT INTO users (server_id, public_id, created) VALUES ($1, $2, 0)";

    private readonly string _folder = Directory.CreateTempSubdirectory("emberwatch-").FullName;

    private string DatabasePath => Path.Combine(_folder, "players.db");

    private string BackupPath => DatabasePath + ".copy";

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Damage_to_either_the_database_or_its_backup_loses_nothing(bool isBackupDamaged)
    {
        using (var db = Open())
            for (var i = 0; i < 40; i++)
                await AddPlayer(db, i);
        var (damagedPath, intactPath) = isBackupDamaged ? (BackupPath, DatabasePath) : (DatabasePath, BackupPath);
        var (original, intact) = (ReadBytes(damagedPath), ReadBytes(intactPath));
        var random = new Random(5);
        for (var round = 0; round < 60; round++)
        {
            var bytes = original.ToArray();
            switch (round % 4)
            {
                case 0:
                    bytes[random.Next(bytes.Length)] ^= 16;
                    break;
                case 1:
                    bytes.AsSpan(random.Next(bytes.Length / 4096) * 4096, 4096).Clear();
                    break;
                case 2:
                    bytes = bytes[..random.Next(bytes.Length)];
                    break;
                default:
                    bytes = [];
                    break;
            }
            File.WriteAllBytes(intactPath, intact);
            if (round == 3)
                File.Delete(damagedPath);
            else
                File.WriteAllBytes(damagedPath, bytes);

            using var db = Open();
            Assert.Equal(40, CountPlayers(db));
        }
    }

    [Theory]
    [InlineData(null)]
    [InlineData("")]
    [InlineData("not a database")]
    public async Task Without_the_database_its_backup_is_never_deleted(string? databaseContent)
    {
        using (var db = Open())
            await AddPlayer(db, 1);
        var backup = ReadBytes(BackupPath);

        // If another program has locked the backup, opening the database fails, so that the player can retry.
        DamageDatabase();
        using (new FileStream(BackupPath, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            Assert.Equal(DiskError.Inaccessible, DiskErrors.Classify(Assert.ThrowsAny<Exception>(() => Open())));
        using (var db = Open())
            Assert.Equal(1, CountPlayers(db));

        // A damaged backup is useless to the game, but must be kept: it may be repairable by hand.
        backup.AsSpan(backup.Length / 2).Clear();
        DamageDatabase();
        File.WriteAllBytes(BackupPath, backup);
        using (var db = Open())
            Assert.Equal((0, new DataLoss(null, IsQuarantined: true)), (CountPlayers(db), db.FindDataLoss()));
        Assert.Contains(Directory.GetFiles(_folder), path => ReadBytes(path).SequenceEqual(backup));

        void DamageDatabase()
        {
            File.Delete(DatabasePath);
            if (databaseContent is not null)
                File.WriteAllText(DatabasePath, databaseContent);
        }
    }

    [Fact]
    public async Task An_intact_database_opens_even_if_its_backup_is_locked()
    {
        using (var db = Open())
            await AddPlayer(db, 1);
        using var otherProgram = new SqliteConnection($"Data Source={BackupPath};Pooling=False");
        otherProgram.Open();
        using var lockFile = new SqliteCommand("BEGIN EXCLUSIVE", otherProgram);
        lockFile.ExecuteNonQuery();
        using var reopened = Open();
        Assert.Equal((1, null), (CountPlayers(reopened), reopened.FindDataLoss()));
    }

    [Fact]
    public async Task A_loss_is_reported_until_the_player_has_seen_it()
    {
        File.WriteAllText(DatabasePath, "not a database");
        for (var start = 0; start < 2; start++)
            using (var db = Open())
                Assert.Equal(new DataLoss(null, IsQuarantined: true), db.FindDataLoss());
        using (var db = Open())
            await db.Transaction(() => Task.FromResult(db.ClearDataLoss()));
        using var reopened = Open();
        Assert.Null(reopened.FindDataLoss());
    }

    [Fact]
    public async Task Deleting_the_folder_while_the_game_runs_loses_nothing()
    {
        if (OperatingSystem.IsWindows())
            return; // open files can't be deleted there
        using (var db = Open())
        {
            await AddPlayer(db, 1);
            Directory.Delete(_folder, recursive: true);
            await AddPlayer(db, 2);
        }
        using var reopened = Open();
        Assert.Equal((2, true), (CountPlayers(reopened), reopened.FindDataLoss()?.BackupTime is not null));
    }

    [Fact]
    public async Task Restoring_an_outdated_backup_is_reported_as_a_loss()
    {
        using (var db = Open())
            await AddPlayer(db, 1);
        var obstacle = Directory.CreateDirectory(BackupPath + ".new"); // prevents the next backup
        using (var db = Open())
            await AddPlayer(db, 2);
        obstacle.Delete();
        File.Delete(DatabasePath);
        using var reopened = Open();
        Assert.Equal((1, true), (CountPlayers(reopened), reopened.FindDataLoss()?.BackupTime is not null));
    }

    [Fact]
    public async Task A_database_without_the_newest_tables_can_be_opened()
    {
        using (var db = Open())
        {
            await AddPlayer(db, 1);
            db.Execute("DROP TABLE logins");
            db.Execute("DROP TABLE loss");
            db.Execute("PRAGMA user_version = 4");
        }
        using var reopened = Open();
        Assert.Equal((1, 0, null), (CountPlayers(reopened), reopened.Value<long>("SELECT count(*) FROM logins"), reopened.FindDataLoss()));
    }

    [Fact]
    public async Task A_document_damaged_after_a_crash_is_restored_from_the_backup()
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        const string InsertDocument = "INSERT INTO slots VALUES (1, $1, '', $2, 0)";
        var text = new string('x', 900);
        using (var db = Open())
        {
            await AddPlayer(db, 1);
            for (var i = 0; i < 40; i++)
                await db.Transaction(() => Task.FromResult(db.Execute(InsertDocument, $"{i}", text)));
        }
        var backup = ReadBytes(BackupPath);
        byte[] database, log;
        using (var db = Open())
        {
            await db.Transaction(() => Task.FromResult(db.Execute(InsertDocument, "new", text)));
            (database, log) = (ReadBytes(DatabasePath), ReadBytes(DatabasePath + "-wal"));
        }
        for (var i = 0; i < database.Length; i += 2900)
        {
            var damaged = database.ToArray();
            damaged.AsSpan(i, Math.Min(64, database.Length - i)).Clear();
            File.WriteAllBytes(DatabasePath, damaged);
            File.WriteAllBytes(DatabasePath + "-wal", log);
            File.WriteAllBytes(BackupPath, backup);
            using var db = Open();
            Assert.Equal(db.FindDataLoss() is null ? 41 : 40, db.Query("SELECT data FROM slots", static row => row.GetString(0)).Count(it => it == text));
        }
    }

    [Fact]
    public async Task Pages_damaged_while_the_game_runs_are_restored_from_the_backup()
    {
        if (OperatingSystem.IsMacOS())
            return; // files that SQLite has open can't be opened there
        using (var before = Open())
            for (var i = 0; i < 400; i++)
                await AddPlayer(before, i);
        using var db = Open();
        await AddPlayer(db, 500);
        db.Execute("PRAGMA shrink_memory"); // clears SQLite's page cache, so that it has to read the damaged file
        using (var file = File.Open(DatabasePath, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
        {
            file.Position = 4096;
            file.Write(new byte[file.Length - 4096]);
        }
        await Assert.ThrowsAsync<SqliteException>(() => AddPlayer(db, 1000));
        await AddPlayer(db, 1001);
        Assert.Equal((401, true), (CountPlayers(db), db.FindDataLoss()?.BackupTime is not null));
    }

    [Fact]
    public void A_second_server_cant_open_the_same_database()
    {
        using var first = Open();
        Assert.ThrowsAny<Exception>(() => Open());
        Assert.Equal(0, CountPlayers(first));
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private Database Open() => new(DatabasePath, static _ => { });

    private static Task<int> AddPlayer(Database db, int player) => db.Transaction(() => Task.FromResult(db.Execute(InsertPlayerSql, $"{player}", $"{player}" + new string('x', 500))));

    private static long CountPlayers(Database db) => db.Value<long>("SELECT count(*) FROM users");

    private static byte[] ReadBytes(string path)
    {
        using var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite);
        var bytes = new byte[file.Length];
        file.ReadExactly(bytes);
        return bytes;
    }
}
