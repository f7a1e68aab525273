namespace Emberwatch.ContentBuilder.Tests;

/// <summary>Collects the errors that a test finds in the content, so that a single run shows them all.</summary>
internal sealed class ErrorCollector : IDisposable
{
    private const int MaxShownErrors = 60;
    private readonly List<string> _errors = [];

    /// <summary>
    /// Adds an error if the condition is false. Returns the condition, so that the caller can skip dependent checks.
    /// </summary>
    public bool Require(bool condition, string error)
    {
        if (!condition)
            _errors.Add(error);
        return condition;
    }

    public void Dispose()
    {
        if (_errors.Count > 0)
            Assert.Fail($"Errors: {_errors.Count}\n" + string.Join('\n', _errors.Take(MaxShownErrors)));
    }
}
