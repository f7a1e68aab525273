namespace Emberwatch.ContentBuilder;

/// <summary>Something in the content that its author has to mend.</summary>
public sealed class ContentFault(string file, int line, string message) : Exception(message)
{
    public ContentFault(string file, string message) : this(file, 1, message) { }

    /// <summary>In the form that builds and editors understand, so that a click leads to the line.</summary>
    public override string ToString() => $"{file}({line}): error CONTENT: {Message}";
}
