using System.Text;

namespace Emberwatch.Game.Tests.Core;

public sealed class FileTests : IDisposable
{
    private readonly TemporaryPlayerFolder _folder = new();

    public void Dispose() => _folder.Dispose();

    private string GetPath(string name) => Path.Combine(_folder.Path, name);

    [Fact]
    public void A_battle_is_saved_as_a_string_in_BinaryFormatter_format()
    {
        AppUtil.SaveBinaryFile("abc", "Data_Player1");
        Assert.Equal("0001000000FFFFFFFF01000000000000000601000000036162630B", Convert.ToHexString(File.ReadAllBytes(GetPath("Data_Player1.bytes"))));
        Assert.Equal("abc", AppUtil.LoadBinaryData("Data_Player1"));

        var umlauts = new string('ü', 100);
        AppUtil.SaveBinaryFile(umlauts, "Data_Player1");
        Assert.Equal([0xC8, 0x01], File.ReadAllBytes(GetPath("Data_Player1.bytes"))[22..24]);
        Assert.Equal(umlauts, AppUtil.LoadBinaryData("Data_Player1"));

        AppUtil.DeleteBinaryFile("Data_Player1");
        AppUtil.DeleteBinaryFile("Data_Player1");
        Assert.False(AppUtil.ExistBinaryFile("Data_Player1"));
        Assert.Null(AppUtil.LoadBinaryData("Data_Player1"));
    }

    public static TheoryData<string> DamagedFiles =>
    [
        "",
        "0001000000FFFFFFFF010000000000000006010000000361620B", // truncated
        "0001000000FFFFFFFF01000000000000000601000000FFFFFFFF07616263", // claims a length of 2 GB
        "0001000000FFFFFFFF01000000000000000601000000036162630B00",
        "0001000000FFFFFFFF0100000000000000060100000003C328630B", // invalid UTF-8
        "0001000000FFFFFFFF010000000000000005010000000361626300", // another record type
    ];

    [Theory]
    [MemberData(nameof(DamagedFiles))]
    public void Damaged_and_incomplete_files_are_rejected(string hex)
    {
        File.WriteAllBytes(GetPath("Data_Player1.bytes"), Convert.FromHexString(hex));
        var error = Assert.Throws<InvalidDataException>(() => AppUtil.LoadBinaryData("Data_Player1"));
        Assert.Contains("Data_Player1.bytes", error.Message);
    }

    [Theory]
    [InlineData("../up")]
    [InlineData("a/b")]
    [InlineData("a\\b")]
    [InlineData("..")]
    [InlineData("")]
    public void File_names_cant_lead_out_of_the_players_folder(string name)
    {
        Assert.Throws<ArgumentException>(() => AppUtil.SaveFilePersistentDataPath([1], name));
        Assert.Throws<ArgumentException>(() => new JsonSaver<Note>(name));
    }

    [Fact]
    public void Text_files_are_written_in_UTF_16_and_only_their_first_line_is_read()
    {
        var path = GetPath("note.txt");
        AppUtil.SaveTextFile_Path("안녕\nbye", path);
        Assert.Equal([0xFF, 0xFE], File.ReadAllBytes(path)[..2]);
        Assert.Equal("안녕", AppUtil.LoadTextFile_Path(path));
    }

    private sealed class Note : IDataStore
    {
        public string text = "";
        public int loadCount;

        public void PreSave()
        {
            if (text == "unsaveable")
                throw new InvalidOperationException();
        }

        public void PostLoad() => loadCount++;
    }

    public static TheoryData<string> SaverKinds => ["plain", "encrypted"];

    [Theory]
    [MemberData(nameof(SaverKinds))]
    public void A_failed_save_keeps_the_last_good_object(string kind)
    {
        var saver = kind == "plain" ? new JsonSaver<Note>("note") : new EncryptedJsonSaver<Note>("note");
        Assert.False(saver.Load(out _));

        saver.Save(new Note { text = "고맙습니다" });
        Assert.Throws<InvalidOperationException>(() => saver.Save(new Note { text = "unsaveable" }));
        Assert.True(saver.Load(out var note));
        Assert.Equal(("고맙습니다", 1), (note!.text, note.loadCount));
        Assert.Equal(kind == "plain", File.ReadAllText(GetPath("note")).Contains("text"));

        saver.Delete();
        Assert.False(saver.Load(out _));
    }

    [Fact]
    public void Encrypted_files_with_equal_content_differ()
    {
        var encryptor = new RijndaelEncryptor("secret");
        byte[] Encrypt(string text)
        {
            using var file = new MemoryStream();
            using (var stream = encryptor.GetWriteStream(file))
                stream.Write(Encoding.UTF8.GetBytes(text));
            return file.ToArray();
        }
        var (first, second) = (Encrypt("same"), Encrypt("same"));
        Assert.NotEqual(first[..16], second[..16]);
        Assert.NotEqual(first[16..], second[16..]);
        Assert.Equal("same", new StreamReader(encryptor.GetReadStream(new MemoryStream(first))).ReadToEnd());
        Assert.Equal(32, Encrypt("").Length);
    }
}
