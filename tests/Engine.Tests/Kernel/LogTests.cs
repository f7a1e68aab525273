using System.Text;

namespace Emberwatch.Engine.Tests.Kernel;

public sealed class LogTests
{
    [Fact]
    public void A_console_that_takes_no_more_stops_nobody()
    {
        var (output, errors) = (Console.Out, Console.Error);
        using var full = new FullDisk();
        Console.SetOut(full);
        Console.SetError(full);
        try
        {
            Log.ToConsole(LogLevel.Info, "Test", "a word");
            Log.ToConsole(LogLevel.Error, "Test", "another");
        }
        finally
        {
            Console.SetOut(output);
            Console.SetError(errors);
        }
        Assert.Equal(2, full.Tries);
    }

    private sealed class FullDisk : TextWriter
    {
        public int Tries { get; private set; }

        public override Encoding Encoding => Encoding.UTF8;

        public override void WriteLine(string? value)
        {
            Tries++;
            throw new IOException("No space left on device");
        }
    }
}
