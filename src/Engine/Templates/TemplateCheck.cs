using System.Reflection;

namespace Emberwatch.Engine;

/// <summary>Validates templates: compiles and builds them as the game does, and returns all errors.</summary>
public static class TemplateCheck
{
    /// <summary>Returns the errors of all templates in the built content.</summary>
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

    /// <summary>Finds members with a non-nullable reference type that the template doesn't set.</summary>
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
