using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Draws a rig, a drawing in parts, with its ground on the object's place. An <see cref="Animator"/> here or above
/// moves the parts; they are worked out only while they can be seen.
/// </summary>
public sealed class RigView : Visual
{
    // What stands on the ground may jump or fall this many units away from it and is still drawn.
    private const float Leap = 2;

    private string _rig = "", _weapon = "";
    private RigPlayer? _player;
    private bool _made;

    /// <summary>Resource path of the drawing: "Monster/wolf", "Characters/rowan".</summary>
    public string Rig
    {
        get => _rig;
        set => Show(value, _weapon);
    }

    /// <summary>What it holds: "Weapons/whip", one for each hand as "Weapons/pistol_right+Weapons/pistol_left", or nothing.</summary>
    public string Weapon
    {
        get => _weapon;
        set => Show(_rig, value);
    }

    /// <summary>Looks to the left; drawings look to the right.</summary>
    public bool FlipX { get; set; }

    /// <summary>Lies under the feet, as wide as the drawing; it shrinks while the rig is in the air.</summary>
    public Sprite? Shadow { get; set; }

    /// <summary>Width and height of the drawing in units of the world.</summary>
    public Vector2 Size => (Player?.Rig.Size ?? Vector2.Zero) * SpriteRenderer.Scale;

    /// <summary>Null while nothing is shown.</summary>
    internal RigPlayer? Player
    {
        get
        {
            if (_made)
                return _player;
            _made = true;
            var rig = _rig.Length > 0 ? Assets.Rig(_rig) : null;
            foreach (var held in _weapon.Split('+', StringSplitOptions.RemoveEmptyEntries))
                rig = Assets.Rig(held) is { } weapon ? rig?.Arm(weapon) : rig;
            return _player = rig is null ? null : new RigPlayer(rig);
        }
    }

    /// <summary>Grows when another drawing may have taken over.</summary>
    internal int Change { get; private set; }

    /// <summary>Time has passed since the parts were worked out.</summary>
    internal bool Stale { get; set; }

    /// <summary>Place in the world of a named point of the drawing ("muzzle", "weapon", "hit"), where the pose has it now.</summary>
    public bool TryGetAnchor(string name, out Vector2 place)
    {
        place = Object.Position;
        if (Player is not { } player || player.Rig.FindAnchor(name) is not var (part, spot))
            return false;
        Solve(player);
        place = Vector2.Transform(Vector2.Transform(spot, player.Frames[part].Matrix), Scaled(Object.World));
        return true;
    }

    /// <summary>Turns a part by so many degrees more than its clips do. A rig without the part lets it be.</summary>
    public void Turn(string part, float degrees)
    {
        if (Player is not { } player || player.Rig.IndexOf(part) is not (> 0 and var index))
            return;
        player.Turn(index, degrees);
        Stale = true;
    }

    protected internal override void Draw(DrawList list) => Draw(list, Shadow);

    /// <summary>Without a shadow it is the figure alone.</summary>
    internal void Draw(DrawList list, Sprite? shadow)
    {
        if (Color.A <= 0 || Player is not { } player)
            return;
        var size = MathF.Sqrt(MathF.Max(Place.M11 * Place.M11 + Place.M12 * Place.M12, Place.M21 * Place.M21 + Place.M22 * Place.M22));
        if (!list.Sees(Place.Translation, ((player.Rig.Size * SpriteRenderer.Scale).Length() + Leap) * size))
            return;
        Solve(player);
        var place = Scaled(Place);
        var frames = player.Frames;
        if (shadow is not null)
            DrawShadow(list, shadow, player, place);
        var parts = player.Rig.Parts;
        foreach (var index in player.Order)
            if (frames[index].Alpha is > 0 and var alpha && parts[index].Sprite is { } sprite)
                list.Sprite(sprite, frames[index].Matrix * place, alpha < 1 ? Color.Fade(alpha) : Color, Look);
    }

    private void DrawShadow(DrawList list, Sprite shadow, RigPlayer player, in Matrix3x2 place)
    {
        ref readonly var root = ref player.Frames[0];
        var height = MathF.Max(0, root.Matrix.M32);
        var size = player.Rig.Size.X * 0.75f / shadow.Size.X / (1 + height / 150);
        list.Sprite(shadow, new Matrix3x2(size, 0, 0, size, root.Matrix.M31, 5) * place, Color.Fade(root.Alpha));
    }

    private void Show(string rig, string weapon)
    {
        if (rig == _rig && weapon == _weapon)
            return;
        (_rig, _weapon, _made) = (rig, weapon, false);
        Change++;
    }

    private void Solve(RigPlayer player)
    {
        if (Stale)
            player.Solve();
        Stale = false;
    }

    private Matrix3x2 Scaled(in Matrix3x2 place) =>
        SpriteRenderer.Scaled(place, new Vector2(FlipX ? -SpriteRenderer.Scale : SpriteRenderer.Scale, SpriteRenderer.Scale));
}
