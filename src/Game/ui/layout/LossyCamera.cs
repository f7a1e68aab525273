namespace HVT;

/// <summary>Multiplies the size of the camera's view by the world scale of this object. Currently unused.</summary>
public sealed class LossyCamera : Component
{
    public Camera cam = null!;

    protected override void OnCreate() => cam.Size *= Object.WorldScale.X;
}
