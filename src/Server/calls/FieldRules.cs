using System.Collections;
using System.Collections.Concurrent;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Validate;

namespace Emberwatch.Server.Calls;

/// <summary>Checks a request against the rules that the protocol files put on its fields.</summary>
internal static class FieldRules
{
    private static readonly ConcurrentDictionary<MessageDescriptor, (FieldDescriptor Field, Validate.FieldRules? Rules)[]> s_known = [];

    public static bool Allow(IMessage message)
    {
        foreach (var (field, rules) in s_known.GetOrAdd(message.Descriptor, Read))
        {
            var value = field.Accessor.GetValue(message);
            if (rules is not null && !Allow(rules, value))
                return false;
            if (value is IMessage part && !Allow(part))
                return false;
        }
        return true;
    }

    private static bool Allow(Validate.FieldRules rules, object value) => rules.TypeCase switch
    {
        Validate.FieldRules.TypeOneofCase.String => ((string)value).Length >= (long)rules.String.MinLen,
        Validate.FieldRules.TypeOneofCase.Int32 => (!rules.Int32.HasGte || (int)value >= rules.Int32.Gte) && (!rules.Int32.HasLte || (int)value <= rules.Int32.Lte),
        Validate.FieldRules.TypeOneofCase.Repeated => ((IList)value).Count >= (long)rules.Repeated.MinItems,
        _ => true,
    };

    /// <summary>Only fields with rules, and those that may hold some.</summary>
    private static (FieldDescriptor, Validate.FieldRules?)[] Read(MessageDescriptor message) =>
    [
        .. from field in message.Fields.InDeclarationOrder()
           let rules = field.GetOptions()?.GetExtension(ValidateExtensions.Rules)
           where rules is not null || (field.FieldType == FieldType.Message && !field.IsRepeated)
           select (field, rules),
    ];
}
