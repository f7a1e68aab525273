using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Draws a rig, a drawing in parts. An <see cref="Animator"/> on the same object moves the parts.</summary>
public sealed class RigView : Component
{
    /// <summary>Resource path of the drawing: "Monster/wolf", "Characters/rowan".</summary>
    public string Rig { get; set; } = "";

    /// <summary>What it holds: "Weapons/whip", or nothing.</summary>
    public string Weapon { get; set; } = "";

    /// <summary>Looks to the left; drawings look to the right.</summary>
    public bool Flip { get; set; }

    /// <summary>0 as drawn, 1 white.</summary>
    public float Flash { get; set; }

    /// <summary>0 as drawn, 1 without colour.</summary>
    public float Grey { get; set; }

    public float Alpha { get; set; } = 1;

    /// <summary>World place of a named point of the drawing ("muzzle", "weapon", "hit"), where the pose has it now.</summary>
    public bool TryGetAnchor(string name, out Vector2 place) => throw new NotImplementedException();
}
