using System.Text;
using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder.Tests.Building;

public sealed class WorkshopTests : IDisposable
{
    private readonly string folder = Directory.CreateTempSubdirectory("emberwatch-content").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void Only_what_has_changed_is_made_anew()
    {
        Write("a", "one");
        Write("b", "two");
        Assert.Equal(2, Build("a", "b"));
        Assert.Equal(0, Build("a", "b"));

        Write("a", "three");
        Assert.Equal(1, Build("a", "b"));
        Assert.Equal("three", Made("a"));

        File.Delete(Path.Combine(folder, "data", "b.txt"));
        Assert.Equal(1, Build("a", "b"));
        Assert.Equal("two", Made("b"));
        Assert.Equal(2, Build(["a", "b"], version: "2"));
    }

    [Fact]
    public void What_nobody_makes_any_more_is_removed()
    {
        Write("a", "one");
        Write("b", "two");
        Build("a", "b");
        Build("a");
        Assert.False(File.Exists(Path.Combine(folder, "data", "b.txt")));

        Write("data/b", "from a build that was broken off");
        Build("a");
        Assert.False(File.Exists(Path.Combine(folder, "data", "b.txt")));
        using var file = File.OpenRead(Path.Combine(folder, "data", ContentIndex.FileName));
        Assert.Equal(["a"], ContentIndex.Read(file).Files.Keys);
    }

    [Fact]
    public void A_fault_comes_back_until_it_is_undone()
    {
        Write("a", "whole");
        Build("a");
        Write("a", "broken");
        for (var attempt = 0; attempt < 2; attempt++)
            Assert.Contains("a.txt(3): error", Assert.Throws<AggregateException>(() => Build("a")).InnerException!.ToString());
        Write("a", "whole");
        Assert.Equal(1, Build("a"));
        Assert.Equal("whole", Made("a"));
    }

    [Fact]
    public void A_text_is_found_by_its_folder_and_name()
    {
        var place = Directory.CreateDirectory(Path.Combine(folder, "texts", "Old"));
        Write("texts/Old/BuildData", "{}");
        Run([.. TextStep.All(folder, "1")]);
        place.MoveTo(Path.Combine(folder, "texts", "Build"));
        Run([.. TextStep.All(folder, "1")]);
        Assert.Equal("{}", Made("Build/BuildData"));
    }

    private void Write(string name, string text) => File.WriteAllText(Path.Combine(folder, name + ".txt"), text);

    private string Made(string name) => File.ReadAllText(Path.Combine(folder, "data", name + ".txt"));

    private int Build(params string[] names) => Build(names, version: "1");

    private int Build(string[] names, string version)
    {
        var steps = names.Select(name => new Step(name, version, [Path.Combine(folder, name + ".txt")], output =>
        {
            var text = File.ReadAllText(Path.Combine(folder, name + ".txt"));
            output.Add(name, name + ".txt", Encoding.UTF8.GetBytes(text));
            if (text == "broken")
                throw new ContentFault(name + ".txt", 3, "is broken.");
        })).ToList();
        return Run(steps);
    }

    private int Run(List<Step> steps) => new Workshop(Path.Combine(folder, "data"), Path.Combine(folder, "memory")).Run(steps, new Dictionary<string, string>());
}
