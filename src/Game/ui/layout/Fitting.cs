using System.Collections;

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

/// <summary>Lays its object out anew whenever it appears, and once more when the texts in it have their size. Nobody uses it yet.</summary>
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

/// <summary>Keeps clear of notches and rounded corners. Nobody uses it yet.</summary>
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
