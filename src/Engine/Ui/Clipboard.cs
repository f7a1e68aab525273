namespace Emberwatch.Engine;

/// <summary>Text that other programs can take. The window's host connects it to the system's.</summary>
public static class Clipboard
{
    private static string s_text = "";

    public static Func<string> Read { get; set; } = static () => s_text;

    public static Action<string> Write { get; set; } = static text => s_text = text;
}
