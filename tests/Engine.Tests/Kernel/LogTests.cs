using System.Text;

namespace Emberwatch.Engine.Tests.Kernel;

public sealed class LogTests
{
    [Fact]
    public void A_failing_console_doesnt_stop_the_game()
    {
        var (output, errors) = (Console.Out, Console.Error);
        using var full = new FullDiskWriter();
        Console.SetOut(full);
        Console.SetError(full);
        try
        {
            Log.WriteToConsole(LogLevel.Info, "Test", "a word");
            Log.WriteToConsole(LogLevel.Error, "Test", "another");
        }
        finally
        {
            Console.SetOut(output);
            Console.SetError(errors);
        }
        Assert.Equal(2, full.AttemptCount);
    }

    [Fact]
    public void The_log_file_is_readable_while_open_limited_in_size_and_kept_at_the_next_start()
    {
        var folder = Directory.CreateTempSubdirectory("emberwatch-test");
        var path = Path.Combine(folder.FullName, "log.txt");
        using (var first = new LogFile(path))
        {
            first.Write("a word");
            Assert.EndsWith(" a word\n", Read(path));
            for (var i = 0; i < 20; i++)
                first.Write(new string('x', 1 << 20));
            Assert.InRange(new FileInfo(path).Length, LogFile.MaxFileSize, LogFile.MaxFileSize + (1 << 20) + 100);
        }
        using (var second = new LogFile(path))
            second.Write("another");
        Assert.EndsWith(" another", Assert.Single(File.ReadAllLines(path)));
        Assert.Equal("This file is full: the log ends here.", File.ReadLines(Path.Combine(folder.FullName, "log.before.txt")).Last());
        folder.Delete(recursive: true);

        static string Read(string path)
        {
            using var text = new StreamReader(new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite));
            return text.ReadToEnd().ReplaceLineEndings("\n");
        }
    }

    private sealed class FullDiskWriter : TextWriter
    {
        public int AttemptCount { get; private set; }

        public override Encoding Encoding => Encoding.UTF8;

        public override void WriteLine(string? value)
        {
            AttemptCount++;
            throw new IOException("No space left on device");
        }
    }
}
