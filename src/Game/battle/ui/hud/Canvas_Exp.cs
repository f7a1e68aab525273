namespace HVT;

/// <summary>Experience bar at the top of the screen. After a level-up, it stays full until a skill has been chosen.</summary>
[ResourcePath("UI/Ingame/Canvas_Exp")]
public sealed class Canvas_Exp : UiView
{
    private bool _isFullState;
    private int _prevLevel = 1;
    private float targetExp;

    public Slider sliderExp = null!;
    public Text textLevel = null!;
    public FadeWhilePaused fade = null!;

    public Sequence levelUpAnim = null!;

    public override void OnShow() => SetFullState(false);

    /// <summary>Switches between a full bar, shown during the skill selection after a level-up, and the current experience.</summary>
    public void SetFullState(bool full)
    {
        _isFullState = fade.StaysDuringSkillSelection = full;
        var level = Game.Current.Level;
        if (!full)
            _prevLevel = level.Level;
        targetExp = sliderExp.Value = full ? 1 : level.ExpRate;
        SetLevelText(level.Level.ToString());
        // Hide the level during the skill selection, which shows it in larger text.
        textLevel.Object.SetActive(!full);
        // In modes without experience, the bar is only visible during the skill selection.
        sliderExp.Object.SetActive(full || Game.Current.DropExpObject);
    }

    public void SetLevelText(string level) => textLevel.Value = "Lv." + level;

    protected override void OnEnable() => Subscribe(UiEvent.Ingame_UpdateExp, _ => OnUpdateExp());

    private void OnUpdateExp()
    {
        if (_isFullState)
            return;
        var level = Game.Current.Level;
        if (level.Level == _prevLevel)
        {
            targetExp = level.ExpRate;
            return;
        }
        SetLevelText(level.Level.ToString());
        if (sliderExp.Value < 1)
            levelUpAnim.Play();
        targetExp = sliderExp.Value = 1;
    }

    protected override void OnUpdate()
    {
        var difference = targetExp - sliderExp.Value;
        if (difference <= 0.001f)
            return;
        var speed = difference switch { < 0.1f => 0.5f, < 0.2f => 1f, _ => 2f };
        sliderExp.Value += Math.Min(difference, speed * Time.Delta);
    }
}
