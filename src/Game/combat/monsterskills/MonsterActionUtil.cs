using System.Numerics;

namespace HVT;

/// <summary>How the shots of a volley spread over their fan.</summary>
public enum EMultiShotAngleType
{
    Uniform = 0,
    Random = 1,

    /// <summary>One somewhere in each slice of the whole circle, whatever the front.</summary>
    RandomSplit = 2,
}

public static class MonsterActionUtil
{
    /// <summary>Keeps the length of the front: shots that fly to a point land as far away as it reaches.</summary>
    /// <param name="deg">Opening of the fan in degrees.</param>
    public static Vector2 GetShotDirection(EMultiShotAngleType angleType, Vector2 front, int i, int projCount, float deg)
    {
        if (projCount == 1 || deg == 0)
            return front;
        switch (angleType)
        {
            case EMultiShotAngleType.Uniform:
                // In a full circle the last one must not lie on the first.
                var gaps = deg > 359 ? projCount : projCount - 1;
                return front.Rotate(((float)i / gaps - 0.5f) * deg);
            case EMultiShotAngleType.Random:
                return front.Rotate(GlobalRandom.Range(-0.5f, 0.5f) * deg);
            case EMultiShotAngleType.RandomSplit:
                var slice = deg / projCount;
                return Util.AngleToVector(GlobalRandom.Range(slice * (i + 0.2f), slice * (i + 0.8f)));
            default:
                return Vector2.Zero;
        }
    }

    public static Vector2 rotate(Vector2 v, float delta) => v.Rotate(delta * 57.29578f);
}
