namespace HVT;

/// <summary>One side of the battle. All objects of a side share its instance.</summary>
public sealed class Alignment
{
    /// <summary>The hero and all that fights with the hero.</summary>
    public static readonly Alignment Hero = new("hero", "NormalMonster", "BossMonster");

    /// <summary>The creatures.</summary>
    public static readonly Alignment Monster = new("monster", "Player");

    /// <summary>Things that the hero can break and nobody else minds.</summary>
    public static readonly Alignment Neutral = new("neutral");

    private readonly string[] _enemyLayers;
    private int _mask;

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

    /// <summary>The physics layers on which this side looks for its enemies.</summary>
    public int enemyLayerMask => _mask != 0 ? _mask : _mask = Layers.Mask(_enemyLayers);

    public bool CanDamage(Alignment other)
    {
        for (var i = 0; i < enemies.Count; i++)
            if (ReferenceEquals(enemies[i], other))
                return true;
        return false;
    }

    /// <summary>By the name that templates use.</summary>
    public static Alignment Parse(string name) => name switch
    {
        "hero" => Hero,
        "monster" => Monster,
        "neutral" => Neutral,
        _ => throw new FormatException($"\"{name}\" is no side: hero, monster or neutral."),
    };

    public override string ToString() => Name;
}
