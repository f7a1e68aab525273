using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>An icon that flies from a reward to its counter.</summary>
public sealed class UICurrencyAttractor : Component
{
    private const string TemplatePath = "Effect/Common/FX_Move_Gold";
    private const float ArrivalEffectSeconds = 1.2f;
    private const float FlashSeconds = 0.6f; // duration of the flash when the icon arrives

    public static float currency_particle_goto_center_time = 0.4f;
    public static float currency_particle_goto_center_delay_time = 0.15f;

    public Image renderObject = null!;

    /// <summary>Whether the flying icon, or the flash when it arrives, is still visible.</summary>
    public bool IsVisible { get; private set; }

    /// <summary>Makes a single icon fly to the counter, whatever the amount.</summary>
    /// <param name="onArrive">Called with the amount when the icon reaches the counter. Should update the counter.</param>
    /// <param name="onEnd">Called when the animation has ended completely.</param>
    public static void AttractAction(Vector2 start, Vector2 end, SceneObject parent, Sprite? sprite, int amount, Action<int>? onArrive = null, Action? onEnd = null)
    {
        UiSound.RewardFlight.Play();
        var icon = ResourceManager.Instantiate<UICurrencyAttractor>(TemplatePath, parent)!;
        icon.SetImage(sprite);
        icon.Move(start, end, _ => onArrive?.Invoke(amount), onEnd);
    }

    public void Move(Vector2 start, Vector2 end, Action<int>? onArrive = null, Action? onEnd = null) => StartCoroutine(MoveCo(start, end, onArrive, onEnd));

    public void SetImage(Sprite? sprite) => renderObject.Sprite = sprite;

    private IEnumerator MoveCo(Vector2 start, Vector2 end, Action<int>? onArrive, Action? onEnd)
    {
        IsVisible = true;
        Tween.Kill(Object);
        Tween.Kill(renderObject.Object);
        Object.SetActive(true);
        var controlPoint = GetControlPoint(start, end);
        Object.Position = start;
        yield return Wait.Seconds(currency_particle_goto_center_delay_time);
        yield return null;
        for (var time = 0f; time <= currency_particle_goto_center_time; time += Time.Delta)
        {
            var progress = Ease.InSine.Evaluate(time / currency_particle_goto_center_time);
            Object.Position = Vector2.Lerp(Vector2.Lerp(start, controlPoint, progress), Vector2.Lerp(controlPoint, end, progress), progress);
            yield return null;
        }
        Object.Position = end;
        Object.Get<Animator>()?.Play("FX_MoveItem_End");
        onArrive?.Invoke(1);
        yield return Wait.Seconds(FlashSeconds);
        IsVisible = false;
        yield return Wait.Seconds(ArrivalEffectSeconds - FlashSeconds);
        onEnd?.Invoke();
        ResourceManager.Destroy(Object);
    }

    /// <summary>
    /// Control point of the curved flight path: the midpoint, moved sideways by half of its distance to the screen's
    /// center.
    /// </summary>
    private static Vector2 GetControlPoint(Vector2 start, Vector2 end)
    {
        var midpoint = Canvas.ScreenToCentered((start + end) / 2);
        return Canvas.CenteredToScreen(midpoint + new Vector2(midpoint.Y, -midpoint.X) / 2);
    }
}
