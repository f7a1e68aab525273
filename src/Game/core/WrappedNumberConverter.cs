using Newtonsoft.Json;

namespace HVT;

/// <summary>
/// Writes each number as an object: <c>{"Value":12}</c>. Existing saves use this format, so it can't be changed.
/// </summary>
internal sealed class WrappedNumberConverter : JsonConverter
{
    public override bool CanConvert(Type type) => type == typeof(int) || type == typeof(long) || type == typeof(float);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer)
    {
        writer.WriteStartObject();
        writer.WritePropertyName("Value");
        writer.WriteValue(value);
        writer.WriteEndObject();
    }

    public override object ReadJson(JsonReader reader, Type type, object? existingValue, JsonSerializer serializer)
    {
        if (reader.TokenType != JsonToken.StartObject)
            throw new JsonSerializationException($"{reader.Path}: expected a number as {{\"Value\":n}}.");
        object? number = null;
        while (reader.Read() && reader.TokenType != JsonToken.EndObject)
        {
            var isValue = (string?)reader.Value == "Value";
            reader.Read();
            if (isValue && reader.TokenType is JsonToken.Integer or JsonToken.Float)
                number = Convert.ChangeType(reader.Value, type, System.Globalization.CultureInfo.InvariantCulture);
            else
                reader.Skip();
        }
        return number ?? throw new JsonSerializationException($"{reader.Path}: the number is missing.");
    }
}
