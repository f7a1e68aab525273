using System.Collections;
using System.Numerics;
using Emberwatch.Engine;

namespace HVT;

/// <summary>Closes when a finger comes down anywhere else.</summary>
[Needs(typeof(UiRect))]
public sealed class CloseOnMouseDown : Component
{
    /// <summary>Gives the object back instead of hiding it.</summary>
    public bool destroy;

    protected override void OnUpdate()
    {
        if (Input.PointerDown && !Object.Get<UiRect>()!.GetWorldRect().Contains(Input.Pointer))
            Close();
    }

    public void Close()
    {
        if (destroy)
            ResourceManager.Destroy(Object);
        else
            Object.SetActive(false);
    }
}

/// <summary>Lays its object out anew whenever it appears, and once more when the texts in it have their size.</summary>
[Needs(typeof(UiRect))]
public sealed class LayoutSetter : Component
{
    protected override void OnStart() => Object.Rebuild();

    protected override void OnEnable()
    {
        Object.Rebuild();
        StartRoutine(MarkLater());
    }

    public void ForceRebuild()
    {
        Layout.Mark(Object);
        this.SafeStartCoroutine(MarkLater());
    }

    private IEnumerator MarkLater()
    {
        yield return null;
        Layout.Mark(Object);
    }
}

/// <summary>Keeps clear of notches and rounded corners.</summary>
[Needs(typeof(UiRect))]
public sealed class SafeArea : Component
{
    protected override void OnEnable() => Refresh();

    public void Refresh()
    {
        var area = Canvas.SafeArea;
        Object.Get<UiRect>()!.SetAnchors(area.Min / Screen.Size, area.Max / Screen.Size);
    }
}

/// <summary>Sees as much more as its object is larger.</summary>
public sealed class LossyCamera : Component
{
    public Camera cam = null!;

    protected override void OnCreate() => cam.Size *= Object.WorldScale.X;
}

/// <summary>Drives the moving looks of an image: numbers that an animation changes reach its material.</summary>
[Needs(typeof(Image))]
public sealed class ImageShaderValueSetter : Component
{
    public float UOffset, VOffset, MaskUOffset, MaskVOffset;
    public string uOffsetName = Material.UOffset;
    public string vOffsetName = Material.VOffset;
    public string SubvOffsetName = Material.MaskUOffset;
    public string SubVOffsetName = Material.MaskVOffset;

    private Vector2 _last, _lastMask;
    private Image image = null!;

    protected override void OnCreate()
    {
        (_last, _lastMask) = (new Vector2(UOffset, VOffset), new Vector2(MaskUOffset, MaskVOffset));
        image = Object.Get<Image>()!;
        image.Material = image.Material?.Copy();
    }

    protected override void OnUpdate()
    {
        if (new Vector2(MaskUOffset, MaskVOffset) is var mask && mask != _lastMask)
        {
            SetValue(SubvOffsetName, MaskUOffset);
            SetValue(SubVOffsetName, MaskVOffset);
            _lastMask = mask;
        }
        if (new Vector2(UOffset, VOffset) is var offset && offset != _last)
        {
            SetValue(uOffsetName, UOffset);
            SetValue(vOffsetName, VOffset);
            _last = offset;
        }
    }

    public void SetValue(string name, float amount)
    {
        if (image.Material is { } material)
            material[name] = amount;
    }
}

public sealed class UIStack : Component;

/// <summary>A view that no one looks up by its class.</summary>
public class Panel : UiView
{
    protected override void OnCreate() { }
}

[ResourcePath("UI/Outgame/Canvas_Empty")]
public sealed class Canvas_Empty : UiView;
