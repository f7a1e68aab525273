using System.Reflection;

namespace Emberwatch.Engine;

/// <summary>Validates templates: compiles and builds them as the game does, and returns all errors.</summary>
public static class TemplateCheck
{
    /// <summary>Returns the errors of all templates in the built content.</summary>
    public static List<string> GetAllErrors() => [.. Assets.GetTemplatePaths("").Where(static it => it != "Styles").Order().SelectMany(GetErrors).Distinct()];

    public static List<string> GetErrors(string path)
    {
        try
        {
            if (TemplateCompiler.Compile(path) is not { } blueprint)
                return [$"There is no template \"{path}\"."];
            return [.. blueprint.Errors.Select(static it => it.Message), .. FindUnsetMembers(blueprint), .. GetBuildErrors(blueprint)];
        }
        catch (TemplateException error)
        {
            return [error.Message];
        }
    }

    /// <summary>Finds members with a non-nullable reference type that the template doesn't set.</summary>
    private static IEnumerable<string> FindUnsetMembers(Blueprint blueprint)
    {
        var nullability = new NullabilityInfoContext();
        foreach (var element in blueprint.Elements)
            for (var i = 0; i < element.Components.Count; i++)
                foreach (var member in Member.GetAll(element.Components[i]))
                    if (TemplateCompiler.IsAssignedByName(member.Type) && !CanBeNull(member.Info) && !element.Assignments.Exists(it => it.ComponentIndex == i && it.Path[0].Name == member.Name))
                        yield return $"{element.Location}: {element.Components[i].Name}.{member.Name} is not set. Give an object this name, or set the attribute.";

        bool CanBeNull(MemberInfo info) => info switch
        {
            FieldInfo field => nullability.Create(field).WriteState != NullabilityState.NotNull,
            PropertyInfo property => nullability.Create(property).WriteState != NullabilityState.NotNull,
            _ => true,
        };
    }

    private static List<string> GetBuildErrors(Blueprint blueprint)
    {
        var (previousSink, messages) = (Log.Sink, new List<string>());
        Log.Sink = (_, _, message) => messages.Add(message);
        try
        {
            blueprint.Build(0, null, active: false).DestroyNow();
        }
        finally
        {
            Log.Sink = previousSink;
        }
        return messages;
    }
}
