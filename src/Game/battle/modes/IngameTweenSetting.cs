namespace HVT;

/// <summary>How the final boss's fall looks. Times are scaled seconds; the wait stays below the 3 s after which the run ends.</summary>
public sealed class IngameTweenSetting
{
    public static readonly IngameTweenSetting Instance = new();

    public float finalboss_slowTimeScale = 0.3f;
    public float finalboss_camMoveTime = 0.15f;
    public float finalboss_camPositionOffsetY = 0.5f;
    public float finalboss_camZoom = 5;
    public float finalboss_camZoomTime = 0.15f;
    public float finalboss_waitTime = 0.9f;
    public float finalboss_return_camMoveTime = 0.5f;
    public float finalboss_return_camZoomTime = 0.5f;
    public bool finalboss_focusBoss = true;
}
