using Emberwatch.Engine;

namespace Bramwick.Core;

/// <summary>Shakes the device, where it can.</summary>
public static class Vibration
{
    private const int Usual = 400;

    public static void Vibrate() => Vibrate(Usual);

    public static void Vibrate(long milliseconds) => Device.Vibrate((int)milliseconds);

    public static void Cancel() => Device.Vibrate(0);
}
