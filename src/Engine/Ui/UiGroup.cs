namespace Emberwatch.Engine;

/// <summary>Fades everything below together, and decides whether fingers reach it.</summary>
public sealed class UiGroup : Component
{
    public float Alpha { get; set; } = 1;

    /// <summary>Off, touches pass through to what lies behind, however visible the group is.</summary>
    public bool BlocksTouch { get; set; } = true;

    /// <summary>Off, every button and field below is disabled, yet still stops touches.</summary>
    public bool Interactable { get; set; } = true;

    /// <summary>Whether all groups around a component let it be used.</summary>
    internal static bool LetsUse(Component it)
    {
        for (var at = it.Object; at is not null; at = at.Parent)
            if (at.Get<UiGroup>() is { Running: true, Interactable: false })
                return false;
        return true;
    }
}

/// <summary>Children show, and can be touched, only inside this rectangle.</summary>
public sealed class Mask : Component
{
    public Borders Inset { get; set; }
}
