public static class UIExtensions
{
    public static void SetText(this IEnumerable<Text> texts, string text)
    {
        foreach (var it in texts)
            it.Value = text;
    }

    public static void SetColor(this IEnumerable<Text> texts, Color color)
    {
        foreach (var it in texts)
            it.Color = color;
    }

    /// <summary>Shows a number. Animates the change if the text has a <see cref="CountingText"/>.</summary>
    public static void CountTo(this Text text, long value, Func<long, string>? format = null)
    {
        if (text.Object.Get<CountingText>() is { } countingText)
            countingText.CountTo(value, format);
        else
            text.Value = format?.Invoke(value) ?? value.ToString();
    }

    public static Task WaitEnd(this Sequence? sequence) => Async.Until(() => !sequence.IsAlive() || !sequence.IsPlaying);

    /// <summary>Completes when the sequence ends or has played for <paramref name="nomalizeTime"/> seconds.</summary>
    public static Task WaitTime(this Sequence? sequence, float nomalizeTime) =>
        Async.Until(() => !sequence.IsAlive() || !sequence.IsPlaying || sequence.Elapsed >= nomalizeTime);
}
