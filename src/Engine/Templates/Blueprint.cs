using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// A compiled template. Its elements are in document order, so an element and its descendants are a contiguous range of the
/// list. Each object remembers the element it was built from, so that <see cref="Template.Copy"/> can build it again.
/// </summary>
internal sealed class Blueprint
{
    public required string Path { get; init; }
    public required BlueprintElement[] Elements { get; init; }
    public required Dictionary<string, DateTime> Sources { get; init; }
    public required List<TemplateException> Errors { get; init; }

    /// <summary>Builds an element and its descendants. All members are set before the first hook runs.</summary>
    public SceneObject Build(int root, SceneObject? parent, bool active, bool ignoreActiveAttribute = false)
    {
        var elements = Elements;
        var context = new BuildContext(this, root, parent, new SceneObject[elements[root].End - root]);
        for (var i = root; i < elements[root].End; i++)
        {
            var element = elements[i];
            var sceneObject = i == root
                ? new SceneObject(element.Name, parent, active: false)
                : new SceneObject(element.Name, context.Objects[element.ParentIndex - root], element.Active);
            context.Objects[i - root] = sceneObject;
            sceneObject.TemplateOrigin = new TemplateOrigin(this, i);
            element.ApplyTo(sceneObject);
        }
        for (var i = root; i < elements[root].End; i++)
            foreach (var assignment in elements[i].Assignments)
                assignment.Apply(context, context.Objects[i - root]);
        var result = context.Objects[0];
        result.SetActive(active && (ignoreActiveAttribute || elements[root].Active));
        return result;
    }
}

/// <summary>The template element that an object was built from.</summary>
internal sealed record TemplateOrigin(Blueprint Blueprint, int ElementIndex);

/// <summary>An object of a compiled template: its components, and the values assigned to their members.</summary>
internal sealed class BlueprintElement
{
    public required string Name { get; init; }
    public required SourceLocation Location { get; init; }
    public required int ParentIndex { get; init; }

    /// <summary>End of the subtree: index of the first element after all descendants of this one.</summary>
    public int End { get; set; }

    public List<Type> Components { get; } = [];

    /// <summary>Index of the component that the XML element is named after.</summary>
    public int MainComponentIndex { get; set; }
    public List<Assignment> Assignments { get; } = [];
    public bool Active { get; set; } = true;
    public string? Tag { get; set; }
    public string? Layer { get; set; }
    public Vector2? LocalPosition { get; set; }
    public Vector2? Scale { get; set; }
    public float Rotation { get; set; }

    public void ApplyTo(SceneObject sceneObject)
    {
        if (Tag is not null)
            sceneObject.Tag = Tag;
        if (Layer is not null)
            sceneObject.Layer = Layers.GetIndex(Layer);
        if (LocalPosition is { } position)
            sceneObject.LocalPosition = position;
        if (Scale is { } scale)
            sceneObject.LocalScale = scale;
        if (Rotation != 0)
            sceneObject.LocalRotation = Rotation;
        foreach (var type in Components)
            sceneObject.Add((Component)Activator.CreateInstance(type)!);
    }
}

/// <summary>Sets a member of a component or, with a longer path such as <c>settings.sound</c>, of an object inside it.</summary>
internal sealed record Assignment(int ComponentIndex, Member[] Path, Value Value)
{
    public void Apply(BuildContext context, SceneObject sceneObject)
    {
        try
        {
            object target = sceneObject.Components[ComponentIndex];
            for (var i = 0; i < Path.Length - 1; i++)
            {
                var inner = Path[i].Get(target);
                if (inner is null)
                    Path[i].Set(target, inner = Activator.CreateInstance(Path[i].Type)!);
                target = inner;
            }
            Path[^1].Set(target, Value.Create(context, sceneObject));
        }
        catch (Exception error)
        {
            var element = context.Blueprint.Elements[((TemplateOrigin)sceneObject.TemplateOrigin!).ElementIndex];
            Log.Error("Template", $"{element.Location}: {Path[^1].Name} could not be set: {(error.InnerException ?? error).Message}");
        }
    }
}

/// <summary>
/// What a <see cref="Value"/> can access while a template's objects are being built: these objects and their future parent.
/// </summary>
internal sealed record BuildContext(Blueprint Blueprint, int Root, SceneObject? Parent, SceneObject[] Objects)
{
    /// <summary>
    /// Returns the object built from an element. When only a part of the template is copied, elements outside that part have no
    /// new object: then returns the nearest existing one, searching upward from the copy's parent.
    /// </summary>
    public SceneObject? FindObject(int element)
    {
        var index = element - Root;
        if (index >= 0 && index < Objects.Length)
            return Objects[index];
        for (var ancestor = Parent; ancestor is not null; ancestor = ancestor.Parent)
            if (FindIn(ancestor) is { } found)
                return found;
        return null;

        SceneObject? FindIn(SceneObject sceneObject)
        {
            if (sceneObject.TemplateOrigin is TemplateOrigin origin && origin.Blueprint == Blueprint && origin.ElementIndex == element)
                return sceneObject;
            foreach (var child in sceneObject.Children)
                if (FindIn(child) is { } found)
                    return found;
            return null;
        }
    }
}
