using System.Collections.Concurrent;
using System.Diagnostics;
using Newtonsoft.Json;

namespace HVT;

/// <summary>Runs commands in parallel processes of this program, because a process can only run one battle at a time.</summary>
internal static class WorkerProcesses
{
    private const string ResultPrefix = "result: ";

    /// <summary>Sends a result to the parent process.</summary>
    public static void SendResult(object result) => Console.WriteLine(ResultPrefix + JsonConvert.SerializeObject(result));

    /// <summary>Runs the commands in parallel, and returns all results. Results of the same process keep their order.</summary>
    /// <param name="commands">The arguments of each process.</param>
    /// <param name="jobs">Maximum number of processes at the same time.</param>
    public static List<T> Run<T>(IEnumerable<string[]> commands, int jobs)
    {
        var results = new List<T>();
        Parallel.ForEach(Partitioner.Create(commands, EnumerablePartitionerOptions.NoBuffering), new ParallelOptions { MaxDegreeOfParallelism = jobs }, command =>
        {
            var start = new ProcessStartInfo(Environment.ProcessPath!) { RedirectStandardOutput = true };
            if (Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet")
                start.ArgumentList.Add(Environment.GetCommandLineArgs()[0]);
            foreach (var word in command)
                start.ArgumentList.Add(word);
            using var worker = Process.Start(start)!;
            while (worker.StandardOutput.ReadLine() is { } line)
                if (line.StartsWith(ResultPrefix, StringComparison.Ordinal))
                    lock (results)
                        results.Add(JsonConvert.DeserializeObject<T>(line[ResultPrefix.Length..])!);
            worker.WaitForExit();
            if (worker.ExitCode != 0)
                Environment.ExitCode = worker.ExitCode;
        });
        return results;
    }
}
