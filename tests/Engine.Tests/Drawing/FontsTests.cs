namespace Emberwatch.Engine.Tests.Drawing;

public sealed class FontsTests
{
    [Fact]
    public void Concurrent_glyph_lookups_return_the_same_result()
    {
        var language = Fonts.Language;
        string[] letters = ["あ", "们", "ก", "क"];
        var known = letters.Select(Fonts.CanDisplay).ToArray();
        for (var round = 0; round < 60; round++)
        {
            Fonts.Language = round % 2 == 0 ? "th" : "hi"; // clears the cached lookups
            var (letter, answers) = (round % letters.Length, new bool[3]);
            using var start = new Barrier(answers.Length);
            var threads = answers.Select((_, i) => new Thread(() =>
            {
                start.SignalAndWait();
                answers[i] = Fonts.CanDisplay(letters[letter]);
            })).ToList();
            threads.ForEach(static it => it.Start());
            threads.ForEach(static it => it.Join());
            Assert.All(answers, it => Assert.Equal(known[letter], it));
        }
        Fonts.Language = language;
    }
}
