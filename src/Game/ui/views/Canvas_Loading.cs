using System.Collections;
using Emberwatch.Engine;

namespace HVT;

/// <summary>Catches every touch while the game waits for something; a longer wait darkens the screen.</summary>
[ResourcePath("UI/Outgame/Canvas_Loading")]
public sealed class Canvas_Loading : UiView, IQueueableView
{
    private const float DimAfter = 2;

    public SceneObject obj_dim = null!;

    public override void OnShow()
    {
        base.OnShow();
        StartRoutine(DimLater());
    }

    public void Setup(IQueueableViewData? data) { }

    private IEnumerator DimLater()
    {
        obj_dim.SetActive(false);
        yield return Wait.Seconds(DimAfter);
        obj_dim.SetActive(true);
    }
}
