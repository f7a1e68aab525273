using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>A button that grows while it is pressed. Currently unused.</summary>
public sealed class ScaleButton : Button
{
    public SceneObject target = null!;
    public float targetScale = 1.1f;
    public float changeDuration = 0.05f;

    private Coroutine? _scaleCoroutine;

    protected override void ShowState(ButtonState state, bool instant)
    {
        if (!Object.Active)
            return;
        StopCoroutine(_scaleCoroutine);
        _scaleCoroutine = StartCoroutine(ScaleTo(
            state == ButtonState.Pressed ? targetScale : 1,
            state == ButtonState.Disabled ? 0 : changeDuration));
    }

    private IEnumerator ScaleTo(float scale, float duration)
    {
        var origin = target.LocalScale;
        for (var timer = 0f; timer < duration; timer += Time.RealDelta)
        {
            target.LocalScale = Vector2.Lerp(origin, new Vector2(scale), timer / duration);
            yield return null;
        }
        target.LocalScale = new Vector2(scale);
        _scaleCoroutine = null;
    }
}
