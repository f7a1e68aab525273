namespace Emberwatch.Engine;

/// <summary>An error in a template. The message contains the file and line.</summary>
public sealed class TemplateException : Exception
{
    internal TemplateException(SourceLocation location, string message) : base($"{location}: {message}") { }

    internal TemplateException(string message) : base(message) { }
}
