namespace Emberwatch.ContentBuilder.Tests;

/// <summary>Collects the errors that a test finds in the content, so that a single run shows them all.</summary>
internal sealed class ErrorCollector : IDisposable
{
    private const int MaxShown = 60;
    private readonly List<string> faults = [];

    /// <summary>
    /// Adds an error if the condition is false. Returns the condition, so that the caller can skip dependent checks.
    /// </summary>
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
