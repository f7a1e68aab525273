using System.Reflection;
using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;

namespace HVT;

/// <summary>A number that stands bare in the stored text; the others stand as <c>{"Value":12}</c>.</summary>
[AttributeUsage(AttributeTargets.Field)]
internal sealed class PlainAttribute : Attribute;

/// <summary>The text form of the save. Type names are neither written nor obeyed.</summary>
internal static class SaveJson
{
    private static readonly JsonSerializerSettings s_settings = new() { ContractResolver = new RecordResolver() };

    public static string Write(object value) => JsonConvert.SerializeObject(value, s_settings);

    public static T Read<T>(string json) where T : class =>
        JsonConvert.DeserializeObject<T>(json, s_settings) ?? throw new JsonSerializationException($"There is no {typeof(T).Name} in the text.");

    /// <summary>Records are their fields; what they derive from them is not stored.</summary>
    private sealed class RecordResolver : DefaultContractResolver
    {
        private static readonly WrappedNumberConverter s_wrapped = new();

        protected override List<MemberInfo> GetSerializableMembers(Type type)
        {
            var members = base.GetSerializableMembers(type);
            if (type.IsAssignableTo(typeof(IDataEntity)))
                members.RemoveAll(static member => member is not FieldInfo);
            return members;
        }

        protected override JsonProperty CreateProperty(MemberInfo member, MemberSerialization serialization)
        {
            var property = base.CreateProperty(member, serialization);
            if (member.DeclaringType!.IsAssignableTo(typeof(IDataEntity)) && !member.IsDefined(typeof(PlainAttribute)) && s_wrapped.CanConvert(property.PropertyType!))
                property.Converter = s_wrapped;
            return property;
        }
    }
}
