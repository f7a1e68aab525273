namespace HVT;

/// <summary>What a battle asks of the device.</summary>
internal static class Shell
{
    public static void PlaySound(int key) => SoundController.Instance.PlaySoundByKey(key);

    public static void Vibrate(int milliseconds) => Vibration.Vibrate(milliseconds);
}
