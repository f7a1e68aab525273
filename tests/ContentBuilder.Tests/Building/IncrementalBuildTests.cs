using System.Text;
using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder.Tests.Building;

public sealed class IncrementalBuildTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("emberwatch-content").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void Only_changed_content_is_rebuilt()
    {
        Write("a", "one");
        Write("b", "two");
        Assert.Equal(2, Build("a", "b"));
        Assert.Equal(0, Build("a", "b"));

        Write("a", "three");
        Assert.Equal(1, Build("a", "b"));
        Assert.Equal("three", ReadOutput("a"));

        File.Delete(Path.Combine(_folder, "data", "b.txt"));
        Assert.Equal(1, Build("a", "b"));
        Assert.Equal("two", ReadOutput("b"));
        Assert.Equal(2, Build(["a", "b"], version: "2"));
    }

    [Fact]
    public void Obsolete_output_files_are_removed()
    {
        Write("a", "one");
        Write("b", "two");
        Build("a", "b");
        Build("a");
        Assert.False(File.Exists(Path.Combine(_folder, "data", "b.txt")));

        Write("data/b", "from an interrupted build");
        Build("a");
        Assert.False(File.Exists(Path.Combine(_folder, "data", "b.txt")));
        using var file = File.OpenRead(Path.Combine(_folder, "data", ContentIndex.FileName));
        Assert.Equal(["a"], ContentIndex.Read(file).Files.Keys);
    }

    [Fact]
    public void An_error_is_reported_by_every_build_until_it_is_fixed()
    {
        Write("a", "whole");
        Build("a");
        Write("a", "broken");
        for (var attempt = 0; attempt < 2; attempt++)
            Assert.Contains("a.txt(3): error", Assert.Throws<AggregateException>(() => Build("a")).InnerException!.ToString());
        Write("a", "whole");
        Assert.Equal(1, Build("a"));
        Assert.Equal("whole", ReadOutput("a"));
    }

    [Fact]
    public void A_text_is_found_by_its_folder_and_name()
    {
        var place = Directory.CreateDirectory(Path.Combine(_folder, "texts", "Old"));
        Write("texts/Old/BuildData", "{}");
        Run([.. CopyBuildStep.CreateSteps(_folder, "1")]);
        place.MoveTo(Path.Combine(_folder, "texts", "Build"));
        Run([.. CopyBuildStep.CreateSteps(_folder, "1")]);
        Assert.Equal("{}", ReadOutput("Build/BuildData"));
    }

    private void Write(string name, string text) => File.WriteAllText(Path.Combine(_folder, name + ".txt"), text);

    private string ReadOutput(string name) => File.ReadAllText(Path.Combine(_folder, "data", name + ".txt"));

    private int Build(params string[] names) => Build(names, version: "1");

    private int Build(string[] names, string version)
    {
        var steps = names.Select(name => new BuildStep(name, version, [Path.Combine(_folder, name + ".txt")], output =>
        {
            var text = File.ReadAllText(Path.Combine(_folder, name + ".txt"));
            output.Add(name, name + ".txt", Encoding.UTF8.GetBytes(text));
            if (text == "broken")
                throw new ContentException(name + ".txt", 3, "is broken.");
        })).ToList();
        return Run(steps);
    }

    private int Run(List<BuildStep> steps) => new IncrementalBuild(Path.Combine(_folder, "data"), Path.Combine(_folder, "memory")).Run(steps, new Dictionary<string, string>());
}
