using System.Collections;

namespace HVT;

/// <summary>
/// Creates the slots of a long list over several frames, starting with the visible ones, so that the screen opens without
/// a stutter.
/// </summary>
public sealed class IncrementalList<T>(Component screen, SizeSetter<T> slots, Action<T, int> setup) where T : Component
{
    private const int SlotsPerFrame = 40;

    private Coroutine? _growCoroutine;

    /// <summary>Resizes the list to a number of entries. Calls the setup callback with each slot and its index.</summary>
    public void Show(int count)
    {
        screen.StopCoroutine(_growCoroutine);
        var initialCount = screen.Object.Active ? Math.Min(count, Math.Max(slots.Count, SlotsPerFrame)) : count;
        slots.SetSize(initialCount);
        SetUp(0);
        if (initialCount < count)
            _growCoroutine = screen.StartCoroutine(Grow(count));
    }

    private IEnumerator Grow(int count)
    {
        while (slots.Count < count)
        {
            yield return null;
            var previousCount = slots.Count;
            slots.SetSize(Math.Min(count, previousCount + SlotsPerFrame));
            SetUp(previousCount);
        }
    }

    private void SetUp(int from)
    {
        for (var i = from; i < slots.Count; i++)
            setup(slots[i], i);
    }
}
