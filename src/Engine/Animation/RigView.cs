using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Draws a rig: a figure made of movable parts, standing on the object's position. An <see cref="Animator"/> on this
/// object or an ancestor animates it. The pose is calculated only while the rig is on screen.
/// </summary>
public sealed class RigView : Visual
{
    // In world units. Added to the rig's size when checking whether it is on screen: a jumping figure is drawn above its position.
    private const float CullingMargin = 2;

    private string _rig = "", _weapon = "";
    private RigPlayer? _player;
    private bool _isRigPlayerCreated;

    /// <summary>Resource path of the rig, such as "Monster/wolf" or "Characters/rowan".</summary>
    public string Rig
    {
        get => _rig;
        set => Show(value, _weapon);
    }

    /// <summary>Resource path of the weapon, such as "Weapons/whip". Two weapons are separated by '+'. Empty: no weapon.</summary>
    public string Weapon
    {
        get => _weapon;
        set => Show(_rig, value);
    }

    /// <summary>Makes the figure face left. Rigs are drawn facing right.</summary>
    public bool FlipX { get; set; }

    /// <summary>Drawn under the feet, as wide as the figure. Shrinks while the figure is in the air.</summary>
    public Sprite? Shadow { get; set; }

    /// <summary>Null if there is no rig.</summary>
    internal RigPlayer? Player
    {
        get
        {
            if (_isRigPlayerCreated)
                return _player;
            _isRigPlayerCreated = true;
            var rig = _rig.Length > 0 ? Assets.GetRig(_rig) : null;
            foreach (var held in _weapon.Split('+', StringSplitOptions.RemoveEmptyEntries))
                rig = Assets.GetRig(held) is { } weapon ? rig?.WithWeapon(weapon) : rig;
            return _player = rig is null ? null : new RigPlayer(rig);
        }
    }

    /// <summary>Incremented when the rig or weapon changes.</summary>
    internal int Version { get; private set; }

    /// <summary>Whether the pose must be recalculated before drawing.</summary>
    internal bool IsPoseStale { get; set; }

    /// <summary>Gets the world position of a named point on the rig ("muzzle", "weapon", "hit") in the current pose.</summary>
    public bool TryGetAnchor(string name, out Vector2 position)
    {
        position = Object.Position;
        if (Player is not { } player || player.Rig.FindAnchor(name) is not var (part, offset))
            return false;
        UpdatePose(player);
        position = Vector2.Transform(Vector2.Transform(offset, player.Transforms[part].Matrix), ApplyScale(Object.WorldMatrix));
        return true;
    }

    /// <summary>
    /// Rotates a part in addition to its animation, for example to aim an arm. Does nothing if the rig has no such part.
    /// </summary>
    public void SetExtraRotation(string part, float degrees)
    {
        if (Player is not { } player || player.Rig.IndexOf(part) is not (> 0 and var index))
            return;
        player.SetExtraRotation(index, degrees);
        IsPoseStale = true;
    }

    protected internal override void Draw(DrawList list) => Draw(list, Shadow);

    /// <param name="shadow">Null draws the figure without a shadow.</param>
    internal void Draw(DrawList list, Sprite? shadow)
    {
        if (Color.A <= 0 || Player is not { } player)
            return;
        var size = MathF.Sqrt(MathF.Max(WorldMatrix.M11 * WorldMatrix.M11 + WorldMatrix.M12 * WorldMatrix.M12, WorldMatrix.M21 * WorldMatrix.M21 + WorldMatrix.M22 * WorldMatrix.M22));
        if (!list.IsVisible(WorldMatrix.Translation, ((player.Rig.Size * SpriteRenderer.Scale).Length() + CullingMargin) * size))
            return;
        UpdatePose(player);
        var transform = ApplyScale(WorldMatrix);
        var transforms = player.Transforms;
        if (shadow is not null)
            DrawShadow(list, shadow, player, transform);
        var parts = player.Rig.Parts;
        foreach (var index in player.DrawingOrder)
            if (transforms[index].Alpha is > 0 and var alpha && parts[index].Sprite is { } sprite)
                list.AddSprite(sprite, transforms[index].Matrix * transform, alpha < 1 ? Color.Fade(alpha) : Color, ColorEffects);
    }

    private void DrawShadow(DrawList list, Sprite shadow, RigPlayer player, in Matrix3x2 transform)
    {
        ref readonly var root = ref player.Transforms[0];
        var height = MathF.Max(0, root.Matrix.M32);
        var size = player.Rig.Size.X * 0.75f / shadow.Size.X / (1 + height / 150);
        list.AddSprite(shadow, new Matrix3x2(size, 0, 0, size, root.Matrix.M31, 5) * transform, Color.Fade(root.Alpha));
    }

    private void Show(string rig, string weapon)
    {
        if (rig == _rig && weapon == _weapon)
            return;
        (_rig, _weapon, _isRigPlayerCreated) = (rig, weapon, false);
        Version++;
    }

    private void UpdatePose(RigPlayer player)
    {
        if (IsPoseStale)
            player.UpdatePose();
        IsPoseStale = false;
    }

    private Matrix3x2 ApplyScale(in Matrix3x2 transform) =>
        SpriteRenderer.ApplyScale(transform, new Vector2(FlipX ? -SpriteRenderer.Scale : SpriteRenderer.Scale, SpriteRenderer.Scale));
}
