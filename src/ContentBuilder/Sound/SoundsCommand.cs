using System.IO.Enumeration;
using Emberwatch.Synth;

namespace Emberwatch.ContentBuilder;

/// <summary>Renders sounds, prints their measurements, and optionally saves them as WAV files.</summary>
internal static class SoundsCommand
{
    public static int Run(string audio, string[] args)
    {
        var option = Array.IndexOf(args, "--to");
        var to = option >= 0 ? args.ElementAtOrDefault(option + 1) : null;
        var names = option >= 0 ? args[..option] : args;
        var library = new SoundLibrary(audio);
        var clips = library.ClipNames.Where(clip => names.Length == 0 || names.Any(name => FileSystemName.MatchesSimpleExpression(name, clip))).ToList();
        if (clips.Count == 0)
        {
            Console.Error.WriteLine($"There is no recipe for {string.Join(", ", names)}.");
            return 1;
        }

        if (to != null)
            Directory.CreateDirectory(to);
        Console.WriteLine(SoundReport.Header);
        foreach (var group in clips.GroupBy(library.IsMusic))
        {
            var maxParallel = group.Key ? 3 : Environment.ProcessorCount;
            foreach (var report in group.AsParallel().AsOrdered().WithDegreeOfParallelism(maxParallel).Select(name => RenderAndMeasure(library, name, to)))
                Console.WriteLine(report);
        }

        return 0;
    }

    private static string RenderAndMeasure(SoundLibrary library, string name, string? to)
    {
        var clip = library.Render(name);
        if (to != null)
            Wav.Write(clip, Path.Combine(to, name + ".wav"));
        return SoundReport.Format(name, clip);
    }
}
