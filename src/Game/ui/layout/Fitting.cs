using System.Collections;

namespace HVT;

/// <summary>Closes the object when the player clicks outside of it.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class CloseOnMouseDown : Component
{
    /// <summary>Whether to destroy the object (or return it to its pool). If false, the object is only deactivated.</summary>
    public bool destroy;

    protected override void OnUpdate()
    {
        if (Input.WasPointerPressed && !Object.Get<UiRect>()!.GetWorldRect().Contains(Input.PointerPosition))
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

/// <summary>
/// Updates the layout when the object is enabled, and again in the next frame, when its texts have their final size.
/// Currently unused.
/// </summary>
[RequireComponent(typeof(UiRect))]
public sealed class LayoutSetter : Component
{
    protected override void OnStart() => Object.Rebuild();

    protected override void OnEnable()
    {
        Object.Rebuild();
        StartCoroutine(MarkDirtyInNextFrame());
    }

    public void ForceRebuild()
    {
        Layout.MarkDirty(Object);
        this.SafeStartCoroutine(MarkDirtyInNextFrame());
    }

    private IEnumerator MarkDirtyInNextFrame()
    {
        yield return null;
        Layout.MarkDirty(Object);
    }
}

/// <summary>Keeps a widget clear of notches and rounded screen corners. Currently unused.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class SafeArea : Component
{
    protected override void OnEnable() => Refresh();

    public void Refresh()
    {
        var area = Canvas.SafeArea;
        Object.Get<UiRect>()!.SetAnchors(area.Min / Screen.Size, area.Max / Screen.Size);
    }
}
