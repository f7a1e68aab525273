using System.Collections;

namespace Bramwick.Core;

/// <summary>Shows a designer how a drawing fills with colour, while the switch is on. The longer, the faster. Nobody uses it yet.</summary>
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
            StartRoutine(Fill());
            return;
        }
        startTime = 0f;
        StopAllRoutines();
    }

    private IEnumerator Fill()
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
