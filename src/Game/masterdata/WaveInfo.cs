namespace HVT;

public enum ESpawnType
{
    maintain = 0,
    instant = 1,
}

/// <summary>Where monsters spawn: around the hero, or at one of the map's numbered markers.</summary>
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

/// <summary>A wave: which monsters spawn, where and how often.</summary>
public sealed class WaveInfo : TableInfo<int>
{
    public int key_number;
    public ESpawnType spawn_type; // unused: the field maintain determines how the wave spawns
    public ESpawnPosition spawn_position;
    public int maintain; // above 0 = spawning pauses while at least this number of the wave's monsters is alive
    public int monster_amount; // monsters per spawn
    public bool follow_player; // false = monsters move to where the hero was when they spawned
    public int monster_key; // 0 = random monsters from monster_group_key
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
