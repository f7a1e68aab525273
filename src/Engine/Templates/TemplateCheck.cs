using System.Reflection;

namespace Emberwatch.Engine;

/// <summary>Reads templates as the game will, and tells everything that is wrong with them.</summary>
public static class TemplateCheck
{
    /// <summary>Faults of all templates that were built with the content.</summary>
    public static List<string> All() => [.. Assets.TemplatesIn("").Where(static it => it != "Styles").Order().SelectMany(Of).Distinct()];

    public static List<string> Of(string path)
    {
        try
        {
            if (TemplateCompiler.Compile(path) is not { } blueprint)
                return [$"There is no template \"{path}\"."];
            return [.. blueprint.Faults.Select(static it => it.Message), .. Unfilled(blueprint), .. Build(blueprint)];
        }
        catch (TemplateException error)
        {
            return [error.Message];
        }
    }

    /// <summary>References that a class declares as never null have to come from somewhere.</summary>
    private static IEnumerable<string> Unfilled(Blueprint blueprint)
    {
        var nullability = new NullabilityInfoContext();
        foreach (var element in blueprint.Elements)
            for (var i = 0; i < element.Components.Count; i++)
                foreach (var member in Member.Of(element.Components[i]))
                    if (TemplateCompiler.IsFilledByName(member.Type) && !CanBeNull(member.Info) && !element.Fills.Exists(it => it.Component == i && it.Way[0].Name == member.Name))
                        yield return $"{element.Place}: nobody fills \"{member.Name}\" of {element.Components[i].Name}.";

        bool CanBeNull(MemberInfo info) => info switch
        {
            FieldInfo field => nullability.Create(field).WriteState != NullabilityState.NotNull,
            PropertyInfo property => nullability.Create(property).WriteState != NullabilityState.NotNull,
            _ => true,
        };
    }

    private static List<string> Build(Blueprint blueprint)
    {
        var (before, told) = (Log.Sink, new List<string>());
        Log.Sink = (_, _, message) => told.Add(message);
        try
        {
            blueprint.Build(0, null, active: false).DestroyNow();
        }
        finally
        {
            Log.Sink = before;
        }
        return told;
    }
}
