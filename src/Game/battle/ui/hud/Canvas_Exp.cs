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

    /// <summary>Shows a full bar during a skill selection, and the current experience afterwards.</summary>
    public void SetFullState(bool full)
    {
        _isFullState = fade.StaysDuringSkillSelection = full;
        var level = Game.Current.Level;
        if (!full)
            _prevLevel = level.Level;
        targetExp = sliderExp.Value = full ? 1 : level.ExpRate;
        SetLevelText(level.Level.ToString());
        textLevel.Object.SetActive(!full); // hidden during a skill selection, which has its own, larger text
        sliderExp.Object.SetActive(full || Game.Current.DropExpObject); // hidden in modes without experience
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
