using System.Text;

namespace HVT;

/// <summary>A place to gather debug text; it is read in the debugger. Nobody uses it yet.</summary>
public static class DebugStringBuilder
{
    public static readonly StringBuilder sb = new();

    public static void Append(string text) => sb.Append(text);

    public static void AppendLine(string text) => sb.AppendLine(text);

    public static void AppendFormat(string format, params object[] args) => sb.AppendFormat(format, args);

    public static void Clear() => sb.Clear();

    public static void Log() { }
}
