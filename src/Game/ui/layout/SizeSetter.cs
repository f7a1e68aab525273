using System.Diagnostics.CodeAnalysis;

namespace Bramwick.Core;

/// <summary>Template settings of a <see cref="SizeSetter{T}"/>: the parent of the list's slots, and the slot to copy.</summary>
public sealed class SizeSetter : Component
{
    private SceneObject? _parent;

    /// <summary>Parent of the slots; by default, the object that has this component.</summary>
    [AllowNull]
    public SceneObject parent { get => _parent ?? Object; set => _parent = value; }

    public SceneObject template = null!;
}

/// <summary>A list of identical slots, copied from a template. Slots that aren't needed are pooled.</summary>
public sealed class SizeSetter<T>(SizeSetter data) where T : Component
{
    private readonly List<T> items = [];
    private readonly List<T> pools = [];

    public SizeSetter data = data;

    public List<T> Items => items;

    public int Count => items.Count;

    public T this[int index] => items[index];

    /// <summary>
    /// Adds or removes slots until the list has this size. Slots are reused, so they may still show their old content.
    /// </summary>
    public void SetSize(int size)
    {
        while (items.Count < size)
            Instantiate();
        while (items.Count > size)
            Destroy(items[0]);
        foreach (var item in items)
            item.Object.SetActive(true);
    }

    /// <summary>Resizes the list to one slot per entry, and shows each entry in its slot.</summary>
    public void Fill<TEntry>(IReadOnlyList<TEntry> entries, Action<T, TEntry> show)
    {
        SetSize(entries.Count);
        for (var i = 0; i < entries.Count; i++)
            show(items[i], entries[i]);
    }

    /// <summary>Plays an animation in which the slots appear one after another. Completes when all slots are visible.</summary>
    public Task PlayAppearAnimation()
    {
        var lastAnimation = Task.CompletedTask;
        for (var i = 0; i < items.Count; i++)
            lastAnimation = Tween.Scale(items[i].Object, 1).From(0.7f).WithDuration(0.25f).WithEase(Ease.OutBack).WithDelay(i * 0.05f).IgnoreTimeScale().AsTask();
        return lastAnimation;
    }

    /// <summary>Hides all slots but keeps their positions, so that they can be shown one by one.</summary>
    public void HideInPlace()
    {
        if (data.parent.Get<LayoutGroup>() is { } group)
        {
            group.Enabled = true;
            Layout.RebuildNow(data.parent);
            group.Enabled = false;
        }
        foreach (var item in items)
            item.Object.SetActive(false);
    }

    /// <summary>
    /// Destroys the slots that the template contains as examples. Hides the slot that new slots are copied from.
    /// </summary>
    public void DestroyAllChildren(params SceneObject?[]? ignoreOrNull)
    {
        for (var i = data.parent.Children.Count - 1; i >= 0; i--)
        {
            var child = data.parent.Children[i];
            if (child == data.template || ignoreOrNull?.Contains(child) == true)
                data.template.SetActive(false);
            else
                child.DestroyNow();
        }
        items.RemoveAll(static it => !it.IsAlive());
        pools.RemoveAll(static it => !it.IsAlive());
    }

    private void Instantiate()
    {
        T item;
        if (pools.Count > 0)
        {
            item = pools[0];
            pools.RemoveAt(0);
            item.Object.SetParent(data.parent, keepWorldTransform: false);
            item.Object.SetAsLastSibling();
        }
        else
            item = Template.Copy(data.template, data.parent, active: false).Get<T>()!;
        item.Object.SetActive(true);
        items.Add(item);
    }

    private void Destroy(T obj)
    {
        items.Remove(obj);
        pools.Add(obj);
        obj.Object.SetActive(false);
    }
}
