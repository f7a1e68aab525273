using System.Numerics;

namespace HVT;

/// <summary>
/// Plays a battle without eyes: looks at the field every so often, weighs every direction by what it would hurt and what
/// it would bring, and holds the best until the next look. <see cref="PlayStyle"/> says how well.
/// </summary>
public sealed class AutoPlayer : IPlayerInput
{
    private const int Directions = 16;
    private const float View = 7; // as far as half the screen's width and a little
    private const float Reach = 2.2f; // where the first weapon still hits
    private const float Ahead = 1.25f; // seconds that are thought through
    private const float Step = 0.25f;
    private const float Hurt = 0.35f; // share of health at which the friend takes over

    private const float Thought = 1; // real seconds before a window

    private static readonly Key[] s_cards = [Key.Z, Key.X, Key.C];

    private readonly Game _game;
    private readonly PlayStyle _style;
    private readonly Random _dice;
    private readonly CardTaste _taste;
    private readonly Danger _danger;
    private readonly bool _alone; // the button that calls the friend is still locked
    private readonly List<Collider> _seen = [];
    private float _untilLook, _thought;
    private Vector2 _direction;

    public AutoPlayer(Game game, PlayStyle? style = null, int seed = 1)
    {
        (_game, _style, _dice) = (game, style ?? PlayStyle.Usual, new Random(seed));
        (_taste, _danger, Way) = (new CardTaste(_style, _dice), new Danger(game), new Way(game));
        _alone = game.CurStage is { stage_type: EStageType.normal, chapter_num: 1, stage_num: <= 2 };
        game.m_PlayerInputController = this;
    }

    public Way Way { get; }

    private bool Hurries => Way.Late || _game.CurPlayer.Object.TryGet<Magnetic>(out var gloom) && gloom.Enabled;

    public void Update()
    {
        if (IngameManager.Instance.Screens is not null)
            AnswerScreens();
        else
        {
            while (_game.Skill.Point > 0)
                _game.Skill.AcceptSelection(_taste.Choose(_game.Skill));
            while (_game.Skill.HasSkillBoxKey)
                _game.Skill.OpenSkillBox();
        }
        _untilLook -= Time.Delta;
        if (_untilLook <= 0)
            Look();
        _game.CurPlayer.SetMoveDirection(_direction);
    }

    /// <summary>With the keys that every window understands, after a moment's thought.</summary>
    private void AnswerScreens()
    {
        _thought = IngameManager.Instance.IsPaused ? _thought + Time.RealDelta : 0;
        if (_thought < Thought)
            return;
        _thought = 0;
        var card = UiManager.Get<Canvas_SelectSkill>().IsActive ? _game.Skill.GetCurrentSelections().IndexOf(_taste.Choose(_game.Skill)) : 0;
        InputManager.Instance.Event(s_cards[card]);
    }

    private void Look()
    {
        var step = _style.Reaction - _untilLook;
        _untilLook = _style.Reaction;
        var hero = _game.CurPlayer;
        if (hero.HpRate < Hurt && !_alone && _game.Character.PcCaches.Exists(friend => !friend.IsMain && friend.Hp > hero.Hp))
            _game.TrySwitchPlayer();
        var goal = Goal(hero.Position, step);
        _danger.Look(hero.Position);

        var (best, bestWorth) = (Vector2.Zero, Worth(hero, Vector2.Zero, goal));
        for (var i = 0; i < Directions; i++)
        {
            var way = Util.AngleToVector(i * 360f / Directions);
            var worth = Worth(hero, way, goal);
            if (worth > bestWorth)
                (best, bestWorth) = (way, worth);
        }
        var slip = _style.Slip * (_dice.Next(3) == 0 ? 2 : 1);
        _direction = best.Rotate((_dice.NextSingle() * 2 - 1) * slip);
    }

    private float Worth(PC hero, Vector2 way, Vector2? goal)
    {
        var worth = Vector2.Dot(way, _direction) * 0.3f + Loot(hero.Position, way); // no trembling
        if (goal is { } place && place - hero.Position is var to && to.LengthSquared() > 1)
            worth += Vector2.Dot(way, Vector2.Normalize(to)) * (Hurries ? 3 : 1.5f);
        var (at, sum) = (hero.Position, 0f);
        for (var time = Step; time <= Ahead; time += Step)
        {
            var next = at + way * hero.Movement.MoveSpeed * Step;
            if (Way.IsWall(next))
                sum += 0.5f;
            else
                at = next;
            sum += _danger.At(at, time) * Step * (Ahead + 0.5f - time);
        }
        return worth - _style.Caution * sum;
    }

    /// <summary>What would be picked up on this way, the near before the far.</summary>
    private float Loot(Vector2 hero, Vector2 way)
    {
        var worth = 0f;
        foreach (var thing in IngamePickUpObject._allPickups)
        {
            var to = thing.Object.Position - hero;
            var along = Vector2.Dot(to, way);
            if (!thing.enablePickUp || along <= 0 || to.LengthSquared() > View * View || to.LengthSquared() - along * along > 1)
                continue;
            worth += thing.Object.Name.EndsWith("potion", StringComparison.Ordinal) ? (1 - _game.CurPlayer.HpRate) * 4 : 0.5f / (1 + along);
        }
        return Math.Min(worth, 3);
    }

    /// <summary>The boss to be hit, a chest to be broken, or the way through the map.</summary>
    private Vector2? Goal(Vector2 hero, float step)
    {
        // A weapon has to reach what it should hit.
        if (_game.CurBoss is { IsDead: false } boss)
            return Vector2.Distance(hero, boss.Position) > Reach + boss.Radius ? boss.Position : null;
        var next = Way.Next(hero, step);
        if (Hurries)
            return next;
        PhysicsWorld.OverlapCircle(hero, View, Layer.MonsterLayer, _seen);
        foreach (var thing in _seen)
            if (thing.Object.TryGet<IngameItem_Ruin>(out var chest) && !chest.IsDead)
                return chest.Position;
        return next;
    }
}
