using System.Collections.Concurrent;
using System.Diagnostics;
using Newtonsoft.Json;

namespace HVT;

/// <summary>One battle or month fills a process, so this program is started more than once. What its copies tell comes back.</summary>
internal static class Workers
{
    private const string Mark = "told: ";

    /// <summary>To whoever started this process.</summary>
    public static void Tell(object record) => Console.WriteLine(Mark + JsonConvert.SerializeObject(record));

    /// <summary>What one of them tells stays in its order.</summary>
    /// <param name="commands">One for each process.</param>
    /// <param name="jobs">So many of them at the same time.</param>
    public static List<T> Run<T>(IEnumerable<string[]> commands, int jobs)
    {
        var told = new List<T>();
        Parallel.ForEach(Partitioner.Create(commands, EnumerablePartitionerOptions.NoBuffering), new ParallelOptions { MaxDegreeOfParallelism = jobs }, command =>
        {
            var start = new ProcessStartInfo(Environment.ProcessPath!) { RedirectStandardOutput = true };
            if (Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet")
                start.ArgumentList.Add(Environment.GetCommandLineArgs()[0]);
            foreach (var word in command)
                start.ArgumentList.Add(word);
            using var worker = Process.Start(start)!;
            while (worker.StandardOutput.ReadLine() is { } line)
                if (line.StartsWith(Mark, StringComparison.Ordinal))
                    lock (told)
                        told.Add(JsonConvert.DeserializeObject<T>(line[Mark.Length..])!);
            worker.WaitForExit();
            if (worker.ExitCode != 0)
                Environment.ExitCode = worker.ExitCode;
        });
        return told;
    }
}
