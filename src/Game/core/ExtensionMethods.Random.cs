namespace Bramwick.Core;

public static partial class ExtensionMethods
{
    private const string NoElementsMessage = "요소 수가 0개입니다.";
    private const string TooFewElementsMessage = "요소 수가 적습니다.";
    private const string WrongWeightsMessage = "Weight의 합이 올바르지 않습니다.";

    /// <summary>Returns a random index, or -1 if the list is empty.</summary>
    public static int SelectRandomIndex<T>(this IReadOnlyList<T> list)
    {
        if (list.Count > 0)
            return GlobalRandom.Range(0, list.Count);
        Log.Error("Random", NoElementsMessage);
        return -1;
    }

    /// <summary>Returns a random index other than <paramref name="except"/>, or -1 if there is no other index.</summary>
    public static int SelectRandomIndex<T>(this IReadOnlyList<T> list, int except)
    {
        if (list.Count == 0 || (list.Count == 1 && except == 0))
        {
            Log.Error("Random", NoElementsMessage);
            return -1;
        }
        int index;
        do
            index = GlobalRandom.Range(0, list.Count);
        while (index == except);
        return index;
    }

    public static T? SelectRandom<T>(this IReadOnlyList<T> list) => ElementOrDefault(list, list.SelectRandomIndex());

    /// <summary>
    /// Draws random elements without replacement. If the list has fewer than <paramref name="count"/>, returns an empty
    /// list.
    /// </summary>
    public static List<T> SelectRandom<T>(this IReadOnlyList<T> list, int count) => DrawWithoutReplacement(list, count, static (left, _) => left.SelectRandomIndex(), null);

    /// <summary>Draws an index, with probabilities proportional to the weights. Returns -1 if the weights add up to 0.</summary>
    public static int SelectWeightRandomIndex<T>(this IReadOnlyList<T> list, Func<T, int> weight)
    {
        if (list.Count == 0)
        {
            Log.Error("Random", NoElementsMessage);
            return -1;
        }
        var total = 0;
        for (var i = 0; i < list.Count; i++)
            total = checked(total + weight(list[i]));
        if (total > 0)
        {
            var randomValue = GlobalRandom.Range(0, total);
            var cumulativeWeight = 0;
            for (var i = 0; i < list.Count; i++)
            {
                cumulativeWeight += weight(list[i]);
                if (randomValue < cumulativeWeight)
                    return i;
            }
        }
        Log.Error("Random", WrongWeightsMessage);
        return -1;
    }

    public static T? SelectWeightRandom<T>(this IReadOnlyList<T> list, Func<T, int> weight) =>
        ElementOrDefault(list, list.SelectWeightRandomIndex(weight));

    /// <inheritdoc cref="SelectRandom{T}(IReadOnlyList{T}, int)"/>
    public static List<T> SelectWeightRandom<T>(this IReadOnlyList<T> list, Func<T, int> weight, int count) =>
        DrawWithoutReplacement(list, count, static (left, weight) => left.SelectWeightRandomIndex(weight!), weight);

    public static void Shuffle<T>(this IList<T> list)
    {
        var random = new Random();
        for (var i = list.Count - 1; i > 0; i--)
        {
            var j = random.Next(i + 1);
            (list[i], list[j]) = (list[j], list[i]);
        }
    }

    /// <summary><c>FirstOrDefault</c> without allocating an enumerator, for code that runs often.</summary>
    public static T? FirstOrDefaultQuick<T>(this IReadOnlyList<T>? list, Func<T, bool> predicate)
    {
        for (var i = 0; i < list?.Count; i++)
            if (predicate(list[i]))
                return list[i];
        return default;
    }

    private static T? ElementOrDefault<T>(IReadOnlyList<T> list, int index) => index < 0 ? default : list[index];

    private static List<T> DrawWithoutReplacement<T>(IReadOnlyList<T> list, int count, Func<List<T>, Func<T, int>?, int> selectIndex, Func<T, int>? weight)
    {
        var drawnElements = new List<T>(Math.Max(0, count));
        if (list.Count < count)
        {
            Log.Warning("Random", TooFewElementsMessage);
            return drawnElements;
        }
        var left = new List<T>(list);
        for (; count > 0; count--)
        {
            var index = selectIndex(left, weight);
            if (index < 0)
                break; // only elements with weight 0 are left
            drawnElements.Add(left[index]);
            left.RemoveAt(index);
        }
        return drawnElements;
    }
}
