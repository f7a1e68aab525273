using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// A compiled template. Its elements are in document order, so an element and its descendants are a contiguous range of the
/// list. Each object remembers the element it was built from, so that any part can be built again as a copy.
/// </summary>
internal sealed class Blueprint
{
    public required string Path { get; init; }
    public required Element[] Elements { get; init; }
    public required Dictionary<string, DateTime> Sources { get; init; }
    public required List<TemplateException> Faults { get; init; }

    /// <summary>Builds an element and its descendants. All members are set before the first hook runs.</summary>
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

/// <summary>The template element that an object was built from.</summary>
internal sealed record Origin(Blueprint Blueprint, int Element);

internal sealed class Element
{
    public required string Name { get; init; }
    public required Place Place { get; init; }
    public required int Parent { get; init; }

    /// <summary>Index of the first element after the descendants of this one.</summary>
    public int End { get; set; }

    public List<Type> Components { get; } = [];

    /// <summary>Index of the component that the XML element is named after.</summary>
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

/// <summary>Sets a member of a component or, with a longer path such as <c>settings.sound</c>, of an object inside it.</summary>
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

/// <summary>Context while a template is being built: the new objects and the parent that they are added to.</summary>
internal sealed record Site(Blueprint Blueprint, int Root, SceneObject? Parent, SceneObject[] Objects)
{
    /// <summary>Returns the object built from an element. If that is outside of a copied part, searches around the copy.</summary>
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
