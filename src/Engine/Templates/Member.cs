using System.Collections.Concurrent;
using System.Reflection;

namespace Emberwatch.Engine;

/// <summary>Allows templates to set a field or property that is not public.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class FromTemplateAttribute : Attribute;

/// <summary>
/// Only direct children are assigned to this member automatically, no deeper descendants. For members with common names.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class FromChildAttribute : Attribute;

/// <summary>A field, property or event that templates can set.</summary>
internal sealed class Member
{
    private const BindingFlags DeclaredMemberFlags = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    private static readonly ConcurrentDictionary<Type, Dictionary<string, Member>> s_declaredMembers = new();

    private readonly FieldInfo? _field;
    private readonly PropertyInfo? _property;
    private readonly EventInfo? _event;

    private Member(MemberInfo info)
    {
        Info = info;
        (_field, _property, _event) = (info as FieldInfo, info as PropertyInfo, info as EventInfo);
        Type = _field?.FieldType ?? _property?.PropertyType ?? _event!.EventHandlerType!;
    }

    public MemberInfo Info { get; }

    public Type Type { get; }

    public string Name => Info.Name;

    public void Set(object target, object? value)
    {
        if (_field is not null)
            _field.SetValue(target, value);
        else if (_property is not null)
            _property.SetValue(target, value);
        else
            _event!.AddMethod!.Invoke(target, [value]);
    }

    public object? Get(object target) => _field is not null ? _field.GetValue(target) : _property?.CanRead == true ? _property.GetValue(target) : null;

    /// <summary>Returns the member with exactly this name, or null.</summary>
    public static Member? Find(Type type, string name)
    {
        for (var current = type; current is not null; current = current.BaseType)
            if (s_declaredMembers.GetOrAdd(current, GetDeclared).TryGetValue(name, out var found))
                return found;
        return null;
    }

    /// <summary>Like <see cref="Find"/>, with the case of the first letter changed: templates write "sprite" for Sprite.</summary>
    public static Member? FindWithOtherCase(Type type, string name) =>
        Find(type, (char.IsUpper(name[0]) ? char.ToLowerInvariant(name[0]) : char.ToUpperInvariant(name[0])) + name[1..]);

    /// <summary>Returns all members that templates can set, those of base classes first.</summary>
    public static IEnumerable<Member> GetAll(Type type)
    {
        var hierarchy = new Stack<Type>();
        for (var current = type; current is not null && current != typeof(object); current = current.BaseType)
            hierarchy.Push(current);
        return from declaringType in hierarchy from info in declaringType.GetMembers(DeclaredMemberFlags) where CanBeSet(info) select new Member(info);
    }

    /// <summary>Returns the members that the class itself declares. The result is cached, because reflection is slow.</summary>
    private static Dictionary<string, Member> GetDeclared(Type type)
    {
        var members = new Dictionary<string, Member>();
        foreach (var info in type.GetMembers(DeclaredMemberFlags))
            if (CanBeSet(info))
            {
                var member = new Member(info);
                members.TryAdd(info.Name, member);
                if (info.GetCustomAttribute<TemplateNameAttribute>() is { } other)
                    members.TryAdd(other.Name, member);
            }
        return members;
    }

    private static bool CanBeSet(MemberInfo info) => info switch
    {
        FieldInfo field => !field.IsInitOnly && (field.IsPublic || field.IsDefined(typeof(FromTemplateAttribute))),
        PropertyInfo property => property.SetMethod is { } set && property.GetIndexParameters().Length == 0 && (set.IsPublic || property.IsDefined(typeof(FromTemplateAttribute))),
        EventInfo eventInfo => eventInfo.AddMethod!.IsPublic,
        _ => false,
    };
}
