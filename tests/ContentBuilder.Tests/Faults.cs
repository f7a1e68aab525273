namespace Emberwatch.ContentBuilder.Tests;

/// <summary>Collects everything that is wrong, so that one run tells a designer all of it.</summary>
internal sealed class Faults : IDisposable
{
    private const int Shown = 60;
    private readonly List<string> faults = [];

    /// <summary>Returns whether it holds, for checks that build on it.</summary>
    public bool Need(bool holds, string fault)
    {
        if (!holds)
            faults.Add(fault);
        return holds;
    }

    public void Dispose()
    {
        if (faults.Count > 0)
            Assert.Fail($"Faults: {faults.Count}\n" + string.Join('\n', faults.Take(Shown)));
    }
}
