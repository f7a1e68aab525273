using System.Collections;

namespace HVT;

/// <summary>Catches every touch while the game waits for something; a longer wait darkens the screen.</summary>
[ResourcePath("UI/Outgame/Canvas_Loading")]
public sealed class Canvas_Loading : UiView, IQueueableView
{
    private const float DimAfter = 2;

    public SceneObject obj_dim = null!;

    private bool IsCovered => UiManager.TopView is { } top && top != this;

    public override void OnShow()
    {
        base.OnShow();
        StopAllRoutines(); // it may be shown again while it is open
        StartRoutine(DimLater());
    }

    public void Setup(IQueueableViewData? data) { }

    /// <summary>While somebody asks the player something, it is the game that waits for him: then it keeps quiet and counts anew.</summary>
    private IEnumerator DimLater()
    {
        while (true)
        {
            obj_dim.SetActive(false);
            for (var waited = 0f; waited < DimAfter; waited = IsCovered ? 0 : waited + Time.RealDelta)
                yield return null;
            obj_dim.SetActive(true);
            while (!IsCovered)
                yield return null;
        }
    }
}
