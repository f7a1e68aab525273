/*
 * Tests the random selection and shuffle extensions for arrays. The constructor seeds
 * GlobalRandom, so each test repeats the same draws, and LogRecorder collects the messages that
 * failed choices leave instead of exceptions.
 */
namespace Emberwatch.Game.Tests.Core;

public sealed class RandomChoiceTests : IDisposable
{
    private readonly LogRecorder _log = new();

    public RandomChoiceTests() => GlobalRandom.Seed(7);

    public void Dispose() => _log.Dispose();

    [Fact]
    public void Chances_follow_the_weights()
    {
        int[] weights = [0, 3, 1];
        var hits = new int[3];
        for (var i = 0; i < 4000; i++)
            hits[weights.SelectWeightRandomIndex(static weight => weight)]++;
        Assert.Equal(0, hits[0]);
        // Weight 3 of 4 predicts 3000 hits in 4000 draws, and the range allows 150 either way.
        Assert.InRange(hits[1], 2850, 3150);
    }

    [Fact]
    public void A_draw_takes_each_element_once_or_nothing_at_all()
    {
        // The duplicate shows that elements are drawn by position, not by value. Sorting removes
        // the random order.
        string[] offers = ["axe", "axe", "bow"];
        Assert.Equal(["axe", "axe", "bow"], offers.SelectRandom(3).Order());
        Assert.Equal(["axe", "axe", "bow"], offers.SelectWeightRandom(static it => it.Length, 3).Order());
        Assert.Empty(offers.SelectRandom(0));
        Assert.Empty(offers.SelectWeightRandom(static _ => 1, 4));
        // Only the draw of 4 from 3 is logged; asking for 0 is valid.
        Assert.Equal(["요소 수가 적습니다."], _log.Lines);
    }

    [Fact]
    public void An_impossible_choice_is_logged()
    {
        Assert.Null(Array.Empty<string>().SelectRandom());
        Assert.Equal(-1, new[] { 5 }.SelectRandomIndex(except: 0));
        Assert.Null(new[] { "a", "b" }.SelectWeightRandom(static _ => 0));
        Assert.Equal(["요소 수가 0개입니다.", "요소 수가 0개입니다.", "Weight의 합이 올바르지 않습니다."], _log.Lines);
        // Twenty repeats make it unlikely that a broken exclusion passes by luck.
        Assert.All(Enumerable.Range(0, 20), static _ => Assert.Equal(0, new[] { 5, 6 }.SelectRandomIndex(except: 1)));
    }

    [Fact]
    public void Shuffling_reaches_every_order()
    {
        var seen = new HashSet<string>();
        for (var i = 0; i < 500; i++)
        {
            var cards = new[] { 'a', 'b', 'c' };
            cards.Shuffle();
            seen.Add(new string(cards));
        }
        // Three cards have 3 * 2 * 1 = 6 orders.
        Assert.Equal(6, seen.Count);
    }
}
