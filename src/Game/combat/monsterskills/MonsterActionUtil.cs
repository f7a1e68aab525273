using System.Numerics;

namespace HVT;

/// <summary>Distribution of the projectiles in a volley.</summary>
public enum EMultiShotAngleType
{
    Uniform = 0,
    Random = 1,

    /// <summary>Divides the spread angle into equal sectors. Each projectile gets a random direction within its own sector.</summary>
    RandomSplit = 2,
}

public static class MonsterActionUtil
{
    /// <summary>
    /// Returns the direction of the i-th projectile. Keeps the length of <paramref name="front"/>, because some
    /// projectiles fly exactly that far.
    /// </summary>
    /// <param name="deg">Spread angle of the volley in degrees.</param>
    public static Vector2 GetShotDirection(EMultiShotAngleType angleType, Vector2 front, int i, int projCount, float deg)
    {
        if (projCount == 1 || deg == 0)
            return front;
        switch (angleType)
        {
            case EMultiShotAngleType.Uniform:
                // A full circle also needs a gap between the last and the first projectile, or both would have the same direction.
                var gapCount = deg > 359 ? projCount : projCount - 1;
                return front.Rotate(((float)i / gapCount - 0.5f) * deg);
            case EMultiShotAngleType.Random:
                return front.Rotate(GlobalRandom.Range(-0.5f, 0.5f) * deg);
            case EMultiShotAngleType.RandomSplit:
                var sectorAngle = deg / projCount;
                return Util.AngleToVector(GlobalRandom.Range(sectorAngle * (i + 0.2f), sectorAngle * (i + 0.8f)));
            default:
                return Vector2.Zero;
        }
    }

    /// <summary>Returns the position from which a monster fires.</summary>
    public static Vector2 GetMuzzlePosition(MonsterController monster, ProjectileLauncher launcher) => monster.Actor.Renderer?.ProjFirePosition ?? launcher.GetFirePos();

    public static Vector2 rotate(Vector2 v, float radians) => v.Rotate(radians * Util.RadToDeg);
}
