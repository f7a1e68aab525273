namespace HVT;

/// <summary>A side in the battle: the hero's, the monsters' or neutral.</summary>
public sealed class Alignment
{
    /// <summary>The side of the hero and his allies, with the physics layers of its enemies.</summary>
    public static readonly Alignment Hero = new("hero", "NormalMonster", "BossMonster");

    public static readonly Alignment Monster = new("monster", "Player");

    /// <summary>Objects that only the hero can damage, e.g. chests.</summary>
    public static readonly Alignment Neutral = new("neutral");

    private readonly string[] _enemyLayers;
    private int _enemyLayerMask;

    static Alignment()
    {
        Hero.enemies.AddRange([Monster, Neutral]);
        Monster.enemies.Add(Hero);
    }

    private Alignment(string name, params string[] enemyLayers)
    {
        Name = name;
        _enemyLayers = enemyLayers;
    }

    public string Name { get; }

    public List<Alignment> enemies { get; } = [];

    /// <summary>The physics layers to search for enemies of this side.</summary>
    public int enemyLayerMask => _enemyLayerMask != 0 ? _enemyLayerMask : _enemyLayerMask = Layers.GetMask(_enemyLayers);

    public bool CanDamage(Alignment other)
    {
        for (var i = 0; i < enemies.Count; i++)
            if (ReferenceEquals(enemies[i], other))
                return true;
        return false;
    }

    /// <summary>Returns the side with this name. Templates use the names.</summary>
    public static Alignment Parse(string name) => name switch
    {
        "hero" => Hero,
        "monster" => Monster,
        "neutral" => Neutral,
        _ => throw new FormatException($"Unknown alignment \"{name}\": expected hero, monster or neutral."),
    };

    public override string ToString() => Name;
}
