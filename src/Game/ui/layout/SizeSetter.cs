using System.Diagnostics.CodeAnalysis;

namespace Bramwick.Core;

/// <summary>Where slots of a list live and what they are copied from.</summary>
public sealed class SizeSetter : Component
{
    private SceneObject? _parent;

    /// <summary>The setter's own object where nothing is set.</summary>
    [AllowNull]
    public SceneObject parent { get => _parent ?? Object; set => _parent = value; }

    public SceneObject template = null!;
}

/// <summary>A list of equal slots that is as long as it is told to be. Slots that are not needed wait for the next time.</summary>
public sealed class SizeSetter<T>(SizeSetter data) where T : Component
{
    private readonly List<T> items = [];
    private readonly List<T> pools = [];

    public SizeSetter data = data;

    public List<T> Items => items;

    public int Count => items.Count;

    public T this[int index] => items[index];

    /// <summary>A shrinking list gives up its first slots; a slot that comes back still shows what it last did.</summary>
    public void SetSize(int size)
    {
        while (items.Count < size)
            Instantiate();
        while (items.Count > size)
            Destroy(items[0]);
        foreach (var item in items)
            item.Object.SetActive(true);
    }

    /// <summary>One slot for each thing, in the same order.</summary>
    public void Fill<TThing>(IReadOnlyList<TThing> things, Action<T, TThing> show)
    {
        SetSize(things.Count);
        for (var i = 0; i < things.Count; i++)
            show(items[i], things[i]);
    }

    /// <summary>Other things have come: they pop up one after another. Ends when all are there to be seen.</summary>
    public Task Deal()
    {
        var last = Task.CompletedTask;
        for (var i = 0; i < items.Count; i++)
            last = Tween.Scale(items[i].Object, 1).From(0.7f).In(0.25f).With(Ease.OutBack).After(i * 0.05f).RealTime().AsTask();
        return last;
    }

    /// <summary>Keeps a place for each slot, though they are shown one by one.</summary>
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

    /// <summary>Clears what the template shows as an example, and hides the slot that is copied.</summary>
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
        items.RemoveAll(static it => !it.Alive());
        pools.RemoveAll(static it => !it.Alive());
    }

    private void Instantiate()
    {
        T item;
        if (pools.Count > 0)
        {
            item = pools[0];
            pools.RemoveAt(0);
            item.Object.SetParent(data.parent, keepWorld: false);
            item.Object.MoveToLast();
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
