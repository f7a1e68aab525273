using System.Numerics;

namespace Bramwick.Core;

/// <summary>Helpers for Unix time and 2D vectors. Angles are in degrees, counterclockwise from the +x axis.</summary>
public static partial class Util
{
    private const float DegToRad = 0.017453292f;
    internal const float RadToDeg = 57.29578f;

    public static DateTime ToDateTime(this long unixMilliseconds) => UnixToDateTime(unixMilliseconds);

    /// <summary>Converts Unix time to the device's local time.</summary>
    public static DateTime UnixToDateTime(long unixMilliseconds) =>
        DateTime.UnixEpoch.AddMilliseconds(unixMilliseconds).ToLocalTime();

    /// <summary>Returns seconds, not milliseconds. Dates of unspecified kind are treated as local time.</summary>
    public static long DateTimeToUnixTime(DateTime dateTime) =>
        (dateTime.ToUniversalTime() - DateTime.UnixEpoch).Ticks / TimeSpan.TicksPerSecond;

    public static long ToUnixTime(this DateTime dateTime) => DateTimeToUnixTime(dateTime);

    /// <summary>Angle from +x to the vector, in [-180, 180]; the zero vector gives 0.</summary>
    public static float SignedAngle(Vector3 to)
    {
        var length = to.Length();
        if (length < 1e-15f)
            return 0f;
        var angle = MathF.Acos(Math.Clamp(to.X / length, -1f, 1f)) * RadToDeg;
        return to.Y >= 0f ? angle : -angle;
    }

    public static float SignedAngle(Vector2 to) => SignedAngle(new Vector3(to, 0f));

    /// <summary>Returns the angle between two vectors, in [0, 180]. Returns 0 if a vector is zero.</summary>
    public static float AngleBetween(Vector2 a, Vector2 b)
    {
        var lengthProduct = MathF.Sqrt(a.LengthSquared() * b.LengthSquared());
        return lengthProduct < 1e-15f ? 0 : MathF.Acos(Math.Clamp(Vector2.Dot(a, b) / lengthProduct, -1, 1)) * RadToDeg;
    }

    public static Vector2 AngleToVector(float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * DegToRad);
        return new Vector2(cos, sin);
    }

    /// <summary>Normalizes a vector. Returns zero if its length is almost zero.</summary>
    public static Vector2 NormalizeOrZero(Vector2 vector) => vector.Length() is > 1e-5f and var length ? vector / length : Vector2.Zero;

    public static Vector2 Rotate(this Vector2 vector, float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * DegToRad);
        return new Vector2(vector.X * cos - vector.Y * sin, vector.X * sin + vector.Y * cos);
    }
}
