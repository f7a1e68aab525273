/*
 * Steps through the moments with a single index, taking at most one screenshot per call, so the
 * list should be in ascending order.
 */
namespace HVT;

/// <summary>Takes screenshots of a battle at given times.</summary>
internal sealed class ScreenshotSeries(ScreenshotSheet sheet, List<float> moments)
{
    private int _nextIndex;

    public bool IsDone => _nextIndex == moments.Count;

    public void TakeDueScreenshot(float time)
    {
        if (IsDone || time < moments[_nextIndex])
            return;
        _nextIndex++;
        sheet.Add(Screenshot.Take());
    }
}
