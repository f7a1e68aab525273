namespace Emberwatch.Engine;

/// <summary>
/// Draws the rig on its object once more, fainter, over whatever hides it. Where nothing does, the two pictures are one.
/// </summary>
public sealed class SeenThrough : Visual
{
    private RigView? _rig;

    internal override void Made() => _rig = Object.Get<RigView>();

    protected internal override void Draw(DrawList list)
    {
        if (_rig is { Running: true })
            _rig.Draw(list, shadow: null);
    }
}
