namespace Emberwatch.Engine;

/// <summary>Keeps a rig visible behind obstacles: draws it a second time, semi-transparent, on top of them.</summary>
public sealed class OcclusionOverlay : Visual
{
    private RigView? _rig;

    internal override void OnCreateInternal() => _rig = Object.Get<RigView>();

    protected internal override void Draw(DrawList list)
    {
        if (_rig is { IsRunning: true })
            _rig.Draw(list, shadow: null);
    }
}
