using System.Numerics;
using Emberwatch.Game.Tests.Battle;

namespace Emberwatch.Game.Tests.Combat;

/// <summary>A battle without waves, in which the hero has no weapon. Tests add their own monsters and skills.</summary>
public sealed class Arena : IDisposable
{
    public const int Slime = 51101, Bat = 51102;

    private readonly BattleFixture _battle;
    private int _nextKey = 900_000;

    public Arena(int seed = 1)
    {
        _battle = new BattleFixture(seed);
        ((Game_Normal)Game).SetWaveTime(100_000);
        foreach (var monster in Game.allMonsters.ToArray())
            monster.RemoveDirectly();
        Game.Skill.RemoveSkill(Game.Skill.AllSkills[0]);
        Center = Hero.Position;
    }

    public HVT.Game Game => _battle.Game;

    public PC Hero => _battle.Hero;

    /// <summary>The logged errors. The test fails if any are left at its end.</summary>
    public List<string> Errors => _battle.Errors.Lines;

    /// <summary>The hero's initial position, with free space on all sides.</summary>
    public Vector2 Center { get; }

    /// <summary>Spawns a monster that neither moves nor attacks.</summary>
    public MonsterController SpawnDummy(float x, float y = 0, int hp = 1000) => Spawn(new MonsterInfo { hp = hp, attack_type = EAttackType.none }, x, y);

    public MonsterController Spawn(MonsterInfo row, float x, float y = 0, int level = 1)
    {
        row.key_number = _nextKey++;
        if (row.resource_path.Length == 0)
            row.resource_path = "Actors/Monster/slime";
        Table.Monster.Add(row.key_number, row);
        return Spawn(row.key_number, x, y, level);
    }

    public MonsterController Spawn(int key, float x, float y = 0, int level = 1)
    {
        var monster = Game.SpawnMonster(key, level);
        monster.SetPosition(Center + new Vector2(x, y));
        return monster;
    }

    /// <summary>Adds the skill to the table and to the monster, which can use it at any health.</summary>
    public MonsterSkillInfo AddSkill(MonsterController monster, MonsterSkillInfo row)
    {
        row.key_number = _nextKey++;
        Table.MonsterSkill.Add(row.key_number, row);
        monster.CreateSkill(10000, 0, row.key_number, 1);
        return row;
    }

    public Skill Learn(int key, int level = 1)
    {
        Game.Skill.LearnSkill(Table.Skill[key]);
        var skill = Game.Skills[^1];
        if (level > 1)
            skill.SetLevel(level);
        return skill;
    }

    /// <summary>Replaces all stats of the hero.</summary>
    public void SetHeroStats(params (EStat Stat, float Value)[] stats) => SetStats(Hero, stats);

    public static void SetStats(CharacterBase target, params (EStat Stat, float Value)[] stats)
    {
        target.Status.Clear();
        foreach (var (stat, value) in stats)
            target.Status.AddModifier(stat, new StatModifier(value, EModifierType.Flat, null));
    }

    public void Dispose()
    {
        foreach (var key in Table.Monster.Keys.Where(static key => key >= 900_000).ToList())
            Table.Monster.Remove(key);
        foreach (var key in Table.MonsterSkill.Keys.Where(static key => key >= 900_000).ToList())
            Table.MonsterSkill.Remove(key);
        var errors = string.Join('\n', _battle.Errors.Lines);
        _battle.Dispose();
        Assert.Equal("", errors);
    }
}
