using System.Collections;

namespace HVT;

/// <summary>Shows how to use the joystick until the player moves, and again after a while without input.</summary>
public sealed class MovementGuide : Component
{
    private const string Path = "UI/Ingame/Canvas_Joystick_Guide";

    private SceneObject? guide;
    private float _timer;

    protected override void OnEnable() => DoGuideAnim();

    public void DoGuideAnim()
    {
        _timer = 0;
        if (!guide.IsAlive())
        {
            guide = Template.Create(Path, UiManager.SceneRoot.safeArea);
            guide.SetAsFirstSibling();
        }
        guide.SetActive(false);
        guide.SetActive(true);
    }

    protected override void OnUpdate()
    {
        if (Time.Scale == 0)
            return;
        if (Input.IsPointerHeld || IsHeroMoving || Game.Current.IsGameEnd)
        {
            _timer = 0;
            guide?.SetActive(false);
            return;
        }
        _timer += Time.Delta;
        if (_timer >= Table.Const.guide_move_show_second)
            DoGuideAnim();
    }

    /// <summary>Whether the hero is moving, by joystick or keyboard.</summary>
    private static bool IsHeroMoving => Game.Current is { CurPlayer: { State: EPlayerState.Move } };
}

/// <summary>The guide character: appears, says a text and leaves.</summary>
public sealed class UiGuide_Chr : Component
{
    private const string Path = "UI/Ingame/UI_GuideChr";

    public Text text = null!;
    public Animator anim = null!;

    public static UiGuide_Chr Say(SceneObject parent, string textKey, float seconds)
    {
        var guide = ResourceManager.Instantiate<UiGuide_Chr>(Path, parent)!;
        guide.PlayAnim(LocalizationManager.GetLocalizedString(textKey), seconds);
        return guide;
    }

    public void PlayAnim(string msg, float seconds)
    {
        StopAllCoroutines();
        StartCoroutine(ShowText(msg, seconds));
    }

    private IEnumerator ShowText(string msg, float seconds)
    {
        text.Value = msg;
        anim.Play("ui_guideChr_start");
        yield return FadeWhilePaused.WaitForVisibleTime(this, seconds);
        anim.Play("ui_guideChr_end");
    }
}
