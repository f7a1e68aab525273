namespace Emberwatch.Engine;

/// <summary>An error in a template. The message contains the file and line.</summary>
public sealed class TemplateException : Exception
{
    internal TemplateException(SourceLocation place, string message) : base($"{place}: {message}") { }

    internal TemplateException(string message) : base(message) { }
}
