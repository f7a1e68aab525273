namespace Emberwatch.ContentBuilder.Tests;

/// <summary>Collects the errors that a test finds in the content, so that a single run shows them all.</summary>
internal sealed class ErrorCollector : IDisposable
{
    private const int MaxShown = 60;
    private readonly List<string> _faults = [];

    /// <summary>
    /// Adds an error if the condition is false. Returns the condition, so that the caller can skip dependent checks.
    /// </summary>
    public bool Require(bool holds, string fault)
    {
        if (!holds)
            _faults.Add(fault);
        return holds;
    }

    public void Dispose()
    {
        if (_faults.Count > 0)
            Assert.Fail($"Errors: {_faults.Count}\n" + string.Join('\n', _faults.Take(MaxShown)));
    }
}
