namespace HVT;

/// <summary>Multiplies the camera's size by the scale of the object. Currently unused.</summary>
public sealed class LossyCamera : Component
{
    public Camera cam = null!;

    protected override void OnCreate() => cam.Size *= Object.WorldScale.X;
}
