namespace HVT;

/// <summary>Calls whose real receivers don't exist yet.</summary>
internal static class Shell
{
    public static void PlaySound(int key) { }

    public static void Vibrate(int milliseconds) { }
}
