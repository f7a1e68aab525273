using System.Text;

namespace HVT;

/// <summary>Collects text that can be inspected in the debugger. Currently unused.</summary>
public static class DebugStringBuilder
{
    public static readonly StringBuilder sb = new();

    public static void Append(string text) => sb.Append(text);

    public static void AppendLine(string text) => sb.AppendLine(text);

    public static void AppendFormat(string format, params object[] args) => sb.AppendFormat(format, args);

    public static void Clear() => sb.Clear();

    public static void Log() { }
}
