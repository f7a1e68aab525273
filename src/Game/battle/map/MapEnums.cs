namespace HVT;

/// <summary>Type of a map cell. The values are the characters in the map's "_area" file.</summary>
public enum ETileType
{
    None = '0',
    Mid1 = '1',
    Mid1BossRoom = '2',
    Mid2 = '3',
    Mid2BossRoom = '4',
    Final = '5',
    FinalBossRoom = '6',
    BossRoomEntrance = '7',
    BossRoomExit = '8',
    Wall = '9',
}

/// <summary>Areas of a map. Each ends with a boss room. Methods return <c>(EArea)(-1)</c> for "no area".</summary>
public enum EArea
{
    Mid1 = 0,
    Mid2 = 1,
    Final = 2,
}

/// <summary>Named positions on a map. Methods return <c>(EMapPosition)(-1)</c> for "no position".</summary>
public enum EMapPosition
{
    PlayerStartPosition = 0,
    MidBoss1Position = 1,
    MidBoss2Position = 2,
    FinalBossPosition = 3,
    Position1 = 4,
    Position2 = 5,
    Position3 = 6,
}

public enum EBossWallType
{
    BossRoomEntracne = 0,
    BossRoomExit = 1,
}
