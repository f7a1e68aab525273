namespace Emberwatch.Engine.Tests.Drawing;

public sealed class FontsTests
{
    [Fact]
    public void Whoever_asks_for_a_letter_at_the_same_time_hears_the_same()
    {
        var language = Fonts.Language;
        string[] letters = ["あ", "们", "ก", "क"];
        var known = letters.Select(Fonts.CanWrite).ToArray();
        for (var round = 0; round < 60; round++)
        {
            Fonts.Language = round % 2 == 0 ? "th" : "hi"; // clears the cached lookups
            var (letter, answers) = (round % letters.Length, new bool[3]);
            using var start = new Barrier(answers.Length);
            var threads = answers.Select((_, i) => new Thread(() =>
            {
                start.SignalAndWait();
                answers[i] = Fonts.CanWrite(letters[letter]);
            })).ToList();
            threads.ForEach(static it => it.Start());
            threads.ForEach(static it => it.Join());
            Assert.All(answers, it => Assert.Equal(known[letter], it));
        }
        Fonts.Language = language;
    }
}
