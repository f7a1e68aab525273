using System.Numerics;

namespace HVT;

/// <summary>Copies texture offsets to an image's material, so that animations can change them. Currently unused.</summary>
[RequireComponent(typeof(Image))]
public sealed class ImageShaderValueSetter : Component
{
    public float UOffset, VOffset, MaskUOffset, MaskVOffset;
    public string uOffsetName = Material.UOffset;
    public string vOffsetName = Material.VOffset;
    public string SubvOffsetName = Material.MaskUOffset;
    public string SubVOffsetName = Material.MaskVOffset;

    private Vector2 _lastUvOffset, _lastMaskUvOffset;
    private Image image = null!;

    protected override void OnCreate()
    {
        (_lastUvOffset, _lastMaskUvOffset) = (new Vector2(UOffset, VOffset), new Vector2(MaskUOffset, MaskVOffset));
        image = Object.Get<Image>()!;
        image.Material = image.Material?.Copy();
    }

    protected override void OnUpdate()
    {
        if (new Vector2(MaskUOffset, MaskVOffset) is var mask && mask != _lastMaskUvOffset)
        {
            SetValue(SubvOffsetName, MaskUOffset);
            SetValue(SubVOffsetName, MaskVOffset);
            _lastMaskUvOffset = mask;
        }
        if (new Vector2(UOffset, VOffset) is var offset && offset != _lastUvOffset)
        {
            SetValue(uOffsetName, UOffset);
            SetValue(vOffsetName, VOffset);
            _lastUvOffset = offset;
        }
    }

    public void SetValue(string name, float amount)
    {
        if (image.Material is { } material)
            material[name] = amount;
    }
}
