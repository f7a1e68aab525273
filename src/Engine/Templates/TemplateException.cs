namespace Emberwatch.Engine;

/// <summary>A fault in a template, told with file and line.</summary>
public sealed class TemplateException : Exception
{
    internal TemplateException(Place place, string message) : base($"{place}: {message}") { }

    internal TemplateException(string message) : base(message) { }
}
