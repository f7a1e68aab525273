namespace HVT;

/// <summary>A named position on the map.</summary>
public class PositionMarker : Component
{
    public EMapPosition _position;

    public EMapPosition Position => _position;

    public static EMapPosition ToMapPosition(EBossType slot) => slot switch
    {
        EBossType.MidBoss1 => EMapPosition.MidBoss1Position,
        EBossType.MidBoss2 => EMapPosition.MidBoss2Position,
        _ => EMapPosition.FinalBossPosition,
    };
}

/// <summary>A position where waves can spawn.</summary>
public sealed class PositionMarker_MonsterSpawn : PositionMarker
{
    public EArea Area { get; private set; }

    public void Init(EArea area) => Area = area;
}

/// <summary>Spawns an object that is on the map from the start, e.g. a crate or a trap.</summary>
public sealed class MonsterSpawner : Component
{
    public int key;
    public int level = 1;
    public float directionAngle; // degrees

    /// <summary>Elapsed part of the next flame trap's cooldown: 0 and 0.5 in turn, so that neighbors don't fire together.</summary>
    private static float monster_54002_skill_timing;

    /// <summary>Spawns the monster. OnCreate would be too early: the monster needs the hero, who is created after the map.</summary>
    protected override void OnStart()
    {
        var monster = Game.Current.SpawnMonster(key, level);
        monster.SetPosition(Object.Position);
        var direction = Util.AngleToVector(directionAngle);
        monster.Movement.Front = direction;
        monster.view?.LookAt(direction);
        foreach (var skill in monster.Skills)
            if (skill is CoolTimeSkill { MonsterSkillInfo.monster_skill_type: EMonsterSkillType.flame } flame)
            {
                flame.Tick(flame.CoolTime * monster_54002_skill_timing);
                monster_54002_skill_timing = monster_54002_skill_timing == 0 ? 0.5f : 0;
                break;
            }
    }
}
