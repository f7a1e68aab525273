namespace Emberwatch.ContentBuilder.Tests;

/// <summary>Collects all errors of a test, so that a single run shows a designer everything.</summary>
internal sealed class ErrorCollector : IDisposable
{
    private const int MaxShown = 60;
    private readonly List<string> faults = [];

    /// <summary>Returns the condition, so that the caller can skip checks that depend on it.</summary>
    public bool Require(bool holds, string fault)
    {
        if (!holds)
            faults.Add(fault);
        return holds;
    }

    public void Dispose()
    {
        if (faults.Count > 0)
            Assert.Fail($"Errors: {faults.Count}\n" + string.Join('\n', faults.Take(MaxShown)));
    }
}
