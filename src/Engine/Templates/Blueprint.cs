using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// A template ready to build from: its elements in reading order, so that any of them with everything below it is
/// one stretch of the list. An object remembers the stretch it came from, which is how it can be copied.
/// </summary>
internal sealed class Blueprint
{
    public required string Path { get; init; }
    public required Element[] Elements { get; init; }
    public required Dictionary<string, DateTime> Sources { get; init; }
    public required List<TemplateException> Faults { get; init; }

    /// <summary>Hooks run when everything is filled, inside this call if the object is to be active.</summary>
    public SceneObject Build(int root, SceneObject? parent, bool active, bool evenIfHidden = false)
    {
        var elements = Elements;
        var site = new Site(this, root, parent, new SceneObject[elements[root].End - root]);
        for (var i = root; i < elements[root].End; i++)
        {
            var element = elements[i];
            var it = i == root
                ? new SceneObject(element.Name, parent, active: false)
                : new SceneObject(element.Name, site.Objects[element.Parent - root], element.Active);
            site.Objects[i - root] = it;
            it.Origin = new Origin(this, i);
            element.PutInto(it);
        }
        for (var i = root; i < elements[root].End; i++)
            foreach (var fill in elements[i].Fills)
                fill.Run(site, site.Objects[i - root]);
        var made = site.Objects[0];
        made.SetActive(active && (evenIfHidden || elements[root].Active));
        return made;
    }
}

/// <summary>Which element of which template an object was built from.</summary>
internal sealed record Origin(Blueprint Blueprint, int Element);

internal sealed class Element
{
    public required string Name { get; init; }
    public required Place Place { get; init; }
    public required int Parent { get; init; }

    /// <summary>Index of the first element that is not below this one.</summary>
    public int End { get; set; }

    public List<Type> Components { get; } = [];

    /// <summary>Which of them the element is named after.</summary>
    public int Main { get; set; }
    public List<Fill> Fills { get; } = [];
    public bool Active { get; set; } = true;
    public string? Tag { get; set; }
    public string? Layer { get; set; }
    public Vector2? At { get; set; }
    public Vector2? Scale { get; set; }
    public float Rotation { get; set; }

    public void PutInto(SceneObject it)
    {
        if (Tag is not null)
            it.Tag = Tag;
        if (Layer is not null)
            it.Layer = Layers.Index(Layer);
        if (At is { } at)
            it.LocalPosition = at;
        if (Scale is { } scale)
            it.LocalScale = scale;
        if (Rotation != 0)
            it.LocalRotation = Rotation;
        foreach (var type in Components)
            it.Add((Component)Activator.CreateInstance(type)!);
    }
}

/// <summary>One member of one component that gets a value; with more than one name on the way, a member of a plain object inside.</summary>
internal sealed record Fill(int Component, Member[] Way, Value Value)
{
    public void Run(Site site, SceneObject it)
    {
        try
        {
            object target = it.Components[Component];
            for (var i = 0; i < Way.Length - 1; i++)
            {
                var inner = Way[i].Get(target);
                if (inner is null)
                    Way[i].Set(target, inner = Activator.CreateInstance(Way[i].Type)!);
                target = inner;
            }
            Way[^1].Set(target, Value.Make(site, it));
        }
        catch (Exception error)
        {
            var element = site.Blueprint.Elements[((Origin)it.Origin!).Element];
            Log.Error("Template", $"{element.Place}: {Way[^1].Name} could not be set: {(error.InnerException ?? error).Message}");
        }
    }
}

/// <summary>What is known while objects are built.</summary>
internal sealed record Site(Blueprint Blueprint, int Root, SceneObject? Parent, SceneObject[] Objects)
{
    /// <summary>The object of an element. For a copy of a part, elements outside that part are looked for around it.</summary>
    public SceneObject? Find(int element)
    {
        var index = element - Root;
        if (index >= 0 && index < Objects.Length)
            return Objects[index];
        for (var at = Parent; at is not null; at = at.Parent)
            if (Below(at) is { } found)
                return found;
        return null;

        SceneObject? Below(SceneObject it)
        {
            if (it.Origin is Origin origin && origin.Blueprint == Blueprint && origin.Element == element)
                return it;
            foreach (var child in it.Children)
                if (Below(child) is { } found)
                    return found;
            return null;
        }
    }
}
