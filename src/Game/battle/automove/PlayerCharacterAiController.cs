namespace HVT.AutoMove;

/// <summary>Autopilot: moves the hero on the same object and chooses in open windows, depending on <see cref="AiSettings"/>.</summary>
public sealed class PlayerCharacterAiController : Component, IPlayerInput
{
    private readonly WindowAnswerTimer _answerTimer = new();
    private PC _player = null!;
    private MoveAlgorithm? _move;
    private BossMoveAlgorithm _bossMove = null!;

    public MoveAlgorithm Move
    {
        get => _move!;
        set
        {
            _move?.End();
            (_move = value).Init(_player);
        }
    }

    public BossMoveAlgorithm BossMove
    {
        get => _bossMove;
        set => (_bossMove = value).Init(_player);
    }

    public static void Attach(PC hero, AiSettings settings)
    {
        var controller = hero.Object.GetOrAdd<PlayerCharacterAiController>();
        controller.Move = MoveAlgorithm.CreateAlgorithm(settings.Move)!;
        controller.BossMove = BossMoveAlgorithm.CreateAlgorithm(settings.BossMove)!;
        Game.Current.m_PlayerInputController = controller;
    }

    public void Update()
    {
        if (Game.Current.CurPlayer != _player)
        {
            Attach(Game.Current.CurPlayer, AiSettings.Current); // the player has switched heroes: control the new one
            DestroyNow();
            return;
        }
        if (AiSettings.Current.AutoPlayStage && _answerTimer.Tick())
            AnswerOpenWindow();
        _player.SetMoveDirection(Game.Current.LivingBoss is null ? Move.CalcMovedirection(_player.Position) : _bossMove.CalcMovedirection());
    }

    protected override void OnCreate() => _player = Object.Get<PC>()!;

    protected override void OnDestroy() => _move?.End();

    private static void AnswerOpenWindow()
    {
        var (cards, revive) = (UiManager.Get<Canvas_SelectSkill>(), UiManager.Get<Canvas_Revive>());
        if (cards.IsActive)
        {
            var offer = Game.Current.Skill.GetCurrentSelections();
            var chosen = SkillSelectAlgorithm.CreateAlgorithm(AiSettings.Current.SelectSkill)!.CalcSelection(offer);
            cards.OnClick_Slot(cards.skillSlots[offer.IndexOf(chosen)]);
        }
        else if (revive.IsActive)
        {
            if (AiSettings.Current.Revive)
                revive.OnClick_Ad();
            else
                revive.OnClick_Close();
        }
        else
            InputManager.Instance.Event(Key.Z);
    }
}

/// <summary>Delays the autopilot's choice in an open window, so that the text can be read.</summary>
public sealed class WindowAnswerTimer
{
    private const float Duration = 1; // real seconds

    private float _elapsed;

    /// <summary>Call this every frame. Returns true once per window, when it's time to choose.</summary>
    public bool Tick()
    {
        _elapsed = IngameManager.Instance.IsPaused ? _elapsed + Time.RealDelta : 0;
        if (_elapsed < Duration)
            return false;
        _elapsed = 0;
        return true;
    }
}
