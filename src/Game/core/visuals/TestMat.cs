using System.Collections;

namespace Bramwick.Core;

/// <summary>Previews the fill effect of a sprite while <see cref="testbool"/> is set. Currently unused.</summary>
public sealed class TestMat : Component
{
    public SpriteRenderer testmat = null!;
    public bool testbool;
    public float startTime;

    [FromTemplate] private Curve _clipFillProgress = new((0, 0), (1, 1));
    [FromTemplate] private float _durationTime = 1f;

    protected override void OnStart() => startTime = 0f;

    protected override void OnUpdate()
    {
        if (testbool)
        {
            StartCoroutine(AnimateFill());
            return;
        }
        startTime = 0f;
        StopAllCoroutines();
    }

    private IEnumerator AnimateFill()
    {
        testmat.Material ??= new Material("fill");
        while (startTime < _durationTime)
        {
            startTime += Time.Delta;
            testmat.Material[Material.FillPhase] = _clipFillProgress.Evaluate(startTime / _durationTime);
            yield return null;
        }
    }
}
