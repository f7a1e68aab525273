using System.Numerics;

namespace HVT.AutoMove;

/// <summary>Steers the hero on whose object it sits. Both strategies have to be set before its first frame.</summary>
public sealed class PlayerCharacterAiController : Component
{
    private const float Thought = 1; // real seconds before a window

    private PC _player = null!;
    private MoveAlgorithm _move = null!;
    private BossMoveAlgorithm _bossMove = null!;
    private float _thought;

    public MoveAlgorithm Move
    {
        get => _move;
        set => (_move = value).Init(_player);
    }

    public BossMoveAlgorithm BossMove
    {
        get => _bossMove;
        set => (_bossMove = value).Init(_player);
    }

    /// <summary>Sets a hero on his way as the settings say. The player's own steering rests.</summary>
    public static void Attach(PC hero, AiSettings settings)
    {
        Game.Current.m_PlayerInputController = null;
        var controller = hero.Object.GetOrAdd<PlayerCharacterAiController>();
        controller.Move = MoveAlgorithm.CreateAlgorithm(settings.Move)!;
        controller.BossMove = BossMoveAlgorithm.CreateAlgorithm(settings.BossMove)!;
    }

    protected override void OnCreate() => _player = Object.Get<PC>()!;

    protected override void OnUpdate()
    {
        if (AiSettings.Current.AutoPlayStage)
            Answer();
        _player.SetMoveDirection(Game.Current.LivingBoss is null ? _move.CalcMovedirection(_player.Position) : _bossMove.CalcMovedirection());
    }

    /// <summary>Windows that wait for the player, after a moment in which a watcher can read them.</summary>
    private void Answer()
    {
        _thought = IngameManager.Instance.IsPaused ? _thought + Time.RealDelta : 0;
        if (_thought < Thought)
            return;
        _thought = 0;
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
