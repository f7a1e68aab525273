using Emberwatch.Engine;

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

    public static Task WaitEnd(this Sequence? sequence) => Async.Until(() => !sequence.Alive() || !sequence.IsPlaying);

    /// <summary>Ends with the sequence, or so many seconds into its loop.</summary>
    public static Task WaitTime(this Sequence? sequence, float nomalizeTime) =>
        Async.Until(() => !sequence.Alive() || !sequence.IsPlaying || sequence.Elapsed >= nomalizeTime);
}
