using System.Collections;

namespace HVT;

/// <summary>Blocks input while the game waits for a response. Dims the screen if that takes long.</summary>
[ResourcePath("UI/Outgame/Canvas_Loading")]
public sealed class Canvas_Loading : UiView, IQueueableView
{
    private const float DimDelaySeconds = 2;
    private const float SlowResponseTime = 0.5f; // seconds after which players tap again impatiently

    private float _openedAt; // real time in seconds, not affected by the time scale

    public SceneObject obj_dim = null!;

    private bool IsCovered => UiManager.TopView is { } top && top != this;

    public override void OnShow()
    {
        base.OnShow();
        StopAllCoroutines(); // stop the previous coroutine: the view may have been reopened while it was closing
        StartCoroutine(DimAfterDelay());
        _openedAt = Time.RealNow;
    }

    /// <summary>
    /// After a slow response, blocks clicks for a moment: the player may still be tapping, and would hit the view below.
    /// </summary>
    public override void OnHide()
    {
        if (Time.RealNow - _openedAt > SlowResponseTime)
            Pointer.BlockClicks(IngameUiController.WindowClickBlockTime);
    }

    public void Setup(IQueueableViewData? data) { }

    /// <summary>
    /// Dims the screen after a delay. While another window covers this view, the delay starts over, because the game is then
    /// waiting for the player and not for the server.
    /// </summary>
    private IEnumerator DimAfterDelay()
    {
        while (true)
        {
            obj_dim.SetActive(false);
            for (var elapsed = 0f; elapsed < DimDelaySeconds; elapsed = IsCovered ? 0 : elapsed + Time.RealDelta)
                yield return null;
            obj_dim.SetActive(true);
            while (!IsCovered)
                yield return null;
        }
    }
}
