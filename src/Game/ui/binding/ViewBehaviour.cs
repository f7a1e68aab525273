using System.Reflection;

namespace HVT;

/// <summary>Currently unused.</summary>
public static class ViewBehaviour
{
    /// <summary>Binds each <see cref="BindOperator"/> below the root to the view's field whose value it displays.</summary>
    /// <param name="context">The view.</param>
    public static void BindBindings(SceneObject root, object context)
    {
        var bindings = root.GetAllInChildren<BindOperator>(includeInactive: true).ToLookup(static it => it.binding.SourcePath, static it => it.binding);
        if (bindings.Count == 0)
            return;
        for (var type = context.GetType(); type is not null; type = type.BaseType)
            foreach (var field in type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                if (field.FieldType.HasAnyInterfaces(typeof(IBindValue)) && bindings.Contains(field.Name))
                    foreach (var binding in bindings[field.Name])
                        binding.Bind((IBindValue)field.GetValue(context)!);
    }
}
