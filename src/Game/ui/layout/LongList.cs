using System.Collections;

namespace HVT;

/// <summary>
/// Creates the slots of a long list over several frames, starting with the visible ones, so that the screen opens without
/// a stutter.
/// </summary>
public sealed class LongList<T>(Component screen, SizeSetter<T> slots, Action<T, int> setup) where T : Component
{
    private const int InOneFrame = 40;

    private Routine? _growth;

    /// <summary>Resizes the list to a number of entries. Calls the setup callback with each slot and its index.</summary>
    public void Show(int count)
    {
        screen.StopRoutine(_growth);
        var now = screen.Object.Active ? Math.Min(count, Math.Max(slots.Count, InOneFrame)) : count;
        slots.SetSize(now);
        SetUp(0);
        if (now < count)
            _growth = screen.StartRoutine(Grow(count));
    }

    private IEnumerator Grow(int count)
    {
        while (slots.Count < count)
        {
            yield return null;
            var made = slots.Count;
            slots.SetSize(Math.Min(count, made + InOneFrame));
            SetUp(made);
        }
    }

    private void SetUp(int from)
    {
        for (var i = from; i < slots.Count; i++)
            setup(slots[i], i);
    }
}
