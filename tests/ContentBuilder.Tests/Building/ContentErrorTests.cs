using System.Text.RegularExpressions;
using Emberwatch.Synth;

namespace Emberwatch.ContentBuilder.Tests.Building;

/// <summary>Errors in content files must be reported with their line and the valid values.</summary>
public sealed class ContentErrorTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("emberwatch-faults").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Theory]
    [InlineData("<path fill='#3fc1fg'/>", "#3fc1fg")]
    [InlineData("<path fill='#3fc1f'/>", "#3fc1f")]
    [InlineData("<g style='stroke-width:2; stroke: gren'/>", "gren")]
    [InlineData("<path fill='url(#shade)'/>", "url(#shade)")]
    [InlineData("<stop stop-color='#ABC'/><path fill='url(#glow)' stroke='none'/><path id='glow' style='fill:white;stroke:#aabbcc' color='rgb(1, 2, 3)'/>", null)]
    public void Invalid_colors_in_a_drawing_are_reported(string content, string? invalidColor)
    {
        var file = Write("button.svg", $"<svg viewBox='0 0 9 9'>\n\n{content}\n</svg>");
        var exception = Record.Exception(() => Drawing.Load(file)) as AggregateException;
        if (invalidColor == null)
            Assert.Null(exception);
        else
            Assert.Matches($"^{Regex.Escape(file)}\\(3\\): error CONTENT: .*'{Regex.Escape(invalidColor)}'", Assert.Single(exception!.InnerExceptions).ToString());
    }

    [Theory]
    [InlineData("\"wave\": \"sqare\"", "\"sqare\" is not one of: sine, triangle, saw, square,")]
    [InlineData("\"wave\": \"sine\", \"filters\": [{ \"kind\": 3 }]", "this value is not one of: low, high, band, bell, lowShelf, highShelf.")]
    [InlineData("\"wav\": \"sine\"", "'wav'")]
    public void An_invalid_sound_recipe_reports_its_line_and_the_valid_values(string layer, string expectedMessage)
    {
        foreach (var folder in (string[])["instruments", "music", "sfx"])
            Directory.CreateDirectory(Path.Combine(_folder, folder));
        var file = Write("sfx/hello.json", $"{{\n  \"layers\": [\n    {{ {layer} }}\n  ]\n}}");
        var error = Assert.Throws<RecipeException>(() => new SoundLibrary(_folder));
        Assert.Equal((file, 3), (error.File, error.Line));
        Assert.Contains(expectedMessage, error.Message);
    }

    private string Write(string name, string text)
    {
        var file = Path.Combine(_folder, name);
        File.WriteAllText(file, text);
        return file;
    }
}
