using System.Reflection;
using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;

namespace HVT;

/// <summary>Marks a number that is saved as a plain JSON number. All other numbers are saved as <c>{"Value":12}</c>.</summary>
[AttributeUsage(AttributeTargets.Field)]
internal sealed class PlainNumberAttribute : Attribute;

/// <summary>Serializes the save to JSON. Type names are neither written nor read.</summary>
internal static class SaveJson
{
    private static readonly JsonSerializerSettings s_settings = new() { ContractResolver = new RecordResolver() };

    public static string Write(object value) => JsonConvert.SerializeObject(value, s_settings);

    public static T Read<T>(string json) where T : class =>
        JsonConvert.DeserializeObject<T>(json, s_settings) ?? throw new JsonSerializationException($"The JSON contains no {typeof(T).Name}.");

    /// <summary>Serializes the fields of records, but not their properties.</summary>
    private sealed class RecordResolver : DefaultContractResolver
    {
        private static readonly WrappedNumberConverter s_wrappedNumberConverter = new();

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
            if (member.DeclaringType!.IsAssignableTo(typeof(IDataEntity)) && !member.IsDefined(typeof(PlainNumberAttribute)) && s_wrappedNumberConverter.CanConvert(property.PropertyType!))
                property.Converter = s_wrappedNumberConverter;
            return property;
        }
    }
}
