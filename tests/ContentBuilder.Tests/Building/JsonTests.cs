namespace Emberwatch.ContentBuilder.Tests.Building;

public sealed class JsonTests
{
    [Theory]
    [InlineData("{\n\"a\": 1,\n\"b\" 2 }", 3)]
    [InlineData("{\n\"a\": 1,\n\"b\": { \"a\": 3 },\n\"a\": 2 }", 4)]
    public void A_mistake_is_reported_with_its_line(string text, int line) =>
        Assert.StartsWith($"en.json({line}): error CONTENT:", Assert.Throws<ContentException>(() => Json.Parse("en.json", text)).ToString());
}
