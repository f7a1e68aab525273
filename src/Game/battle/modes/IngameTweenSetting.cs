namespace HVT;

/// <summary>
/// Camera and slow motion settings for the final boss's death. Times are in scaled seconds. The run ends after 3
/// seconds, so the whole sequence must be shorter.
/// </summary>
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
