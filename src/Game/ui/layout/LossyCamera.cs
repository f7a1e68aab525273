namespace HVT;

/// <summary>Sees as much more as its object is larger. Nobody uses it yet.</summary>
public sealed class LossyCamera : Component
{
    public Camera cam = null!;

    protected override void OnCreate() => cam.Size *= Object.WorldScale.X;
}
