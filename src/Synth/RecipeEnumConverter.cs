using System.Text.Json;
using System.Text.Json.Serialization;

namespace Emberwatch.Synth;

/// <summary>Reads enum values in sound recipes ("wave": "sine"). The error for an unknown value lists the valid ones.</summary>
internal sealed class RecipeEnumConverter : JsonConverterFactory
{
    public override bool CanConvert(Type type) => type.IsEnum;

    public override JsonConverter CreateConverter(Type type, JsonSerializerOptions options) =>
        (JsonConverter)Activator.CreateInstance(typeof(ValueConverter<>).MakeGenericType(type))!;

    private sealed class ValueConverter<T> : JsonConverter<T> where T : struct, Enum
    {
        public override T Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
        {
            var word = reader.TokenType == JsonTokenType.String ? reader.GetString() : null;
            return Enum.GetNames<T>().Contains(word, StringComparer.OrdinalIgnoreCase)
                ? Enum.Parse<T>(word!, ignoreCase: true)
                : throw new JsonException($"{(word == null ? "this value" : $"\"{word}\"")} is not one of: {string.Join(", ", Enum.GetNames<T>().Select(JsonNamingPolicy.CamelCase.ConvertName))}.");
        }

        public override void Write(Utf8JsonWriter writer, T value, JsonSerializerOptions options) => writer.WriteStringValue(value.ToString());
    }
}
