namespace Emberwatch.ContentBuilder;

public sealed class ContentException(string file, int line, string message) : Exception(message)
{
    public ContentException(string file, string message) : this(file, 1, message) { }

    /// <summary>Uses the error format of MSBuild, so that IDEs can jump to the line.</summary>
    public override string ToString() => $"{file}({line}): error CONTENT: {Message}";
}
