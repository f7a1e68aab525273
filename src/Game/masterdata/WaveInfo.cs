namespace HVT;

public enum ESpawnType
{
    maintain = 0,
    instant = 1,
}

/// <summary>Where monsters appear: around the hero, or at the map's numbered markers.</summary>
public enum ESpawnPosition
{
    random = 0,
    circle = 1,
    random_point = 2,
    pos_spawn1 = 3,
    pos_spawn2 = 4,
    pos_spawn3 = 5,
    pos_spawn4 = 6,
    pos_spawn5 = 7,
    pos_spawn6 = 8,
    pos_spawn7 = 9,
    pos_spawn8 = 10,
    pos_spawn9 = 11,
    pos_spawn10 = 12,
}

/// <summary>How monsters keep appearing during a wave.</summary>
public sealed class WaveInfo : TableInfo<int>
{
    public int key_number;
    public ESpawnType spawn_type; // a designer's label; maintain decides
    public ESpawnPosition spawn_position;
    public int maintain; // above 0: no spawn while so many of the wave live
    public int monster_amount; // per spawn
    public bool follow_player; // false: straight to where the hero stood
    public int monster_key; // 0 = drawn from the group
    public int monster_level;
    public int monster_group_key;
    public int spawn_time; // seconds between spawns
    public int param1;
    public int param2;

    public override int Key => key_number;

    public override void CheckDataValidate()
    {
        CheckNumberPositive("spawn_time", spawn_time);
        if (monster_group_key < 1)
            CheckKeyExist(Table.Monster.ContainsKey(monster_key), "monster_key", monster_key);
        else
            CheckKeyExist(Table.MonsterGroup.ContainsKey(monster_group_key), "monster_group_key", monster_group_key);
    }
}
