namespace HVT;

/// <summary>Physics layers of a battle, and which of them collide.</summary>
public static class Layer
{
    public const string Player = "Player";
    public const string NormalMonster = "NormalMonster";
    public const string BossMonster = "BossMonster";
    public const string Wall = "Wall";
    public const string PlayerProjectile = "PlayerProjectile";
    public const string MonsterProjectile = "MonsterProjectile";

    /// <summary>Layer of the items on the ground. Only collides with <see cref="Collector"/>.</summary>
    public const string PickUp = "PickUp";
    /// <summary>Layer of the trigger around the hero that collects items.</summary>
    public const string Collector = "Collector";

    /// <summary>Layer of the magnetic field. Only collides with <see cref="Player"/>.</summary>
    public const string MagneticField = "MagneticField";

    public static int MonsterLayer { get; } = Layers.GetMask(NormalMonster, BossMonster);

    public static int WallLayer { get; } = Layers.GetMask(Wall);

    /// <summary>Defines which layers collide. Call this once, before the first battle.</summary>
    public static void SetUpCollisions()
    {
        string[] all = [Player, NormalMonster, BossMonster, Wall, PlayerProjectile, MonsterProjectile, PickUp, Collector, MagneticField];
        (string, string)[] collidingPairs =
        [
            (Player, Wall), (NormalMonster, Wall), (BossMonster, Wall), (PlayerProjectile, Wall), (MonsterProjectile, Wall),
            (NormalMonster, NormalMonster), (NormalMonster, BossMonster), (BossMonster, BossMonster),
            (PlayerProjectile, NormalMonster), (PlayerProjectile, BossMonster), (PlayerProjectile, MonsterProjectile),
            (MonsterProjectile, Player), (PickUp, Collector), (MagneticField, Player),
        ];
        for (var i = 0; i < all.Length; i++)
            for (var j = i; j < all.Length; j++)
                PhysicsWorld.SetLayerCollision(Layers.GetIndex(all[i]), Layers.GetIndex(all[j]),
                    collidingPairs.Contains((all[i], all[j])) || collidingPairs.Contains((all[j], all[i])));
    }
}
