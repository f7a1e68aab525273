using System.Numerics;
using Newtonsoft.Json;

namespace HVT;

/// <summary>In the run save each number is an object of its own: <c>{"Value":12}</c>.</summary>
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

    public override object ReadJson(JsonReader reader, Type type, object? existing, JsonSerializer serializer)
    {
        if (reader.TokenType != JsonToken.StartObject)
            throw new JsonSerializationException($"{reader.Path}: a number stands here as {{\"Value\":n}}.");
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

/// <summary>Places are the exception: their two numbers stand plain.</summary>
internal sealed class PlainVectorConverter : JsonConverter<Vector2>
{
    public override void WriteJson(JsonWriter writer, Vector2 value, JsonSerializer serializer)
    {
        writer.WriteStartObject();
        writer.WritePropertyName("x");
        writer.WriteValue(value.X);
        writer.WritePropertyName("y");
        writer.WriteValue(value.Y);
        writer.WriteEndObject();
    }

    public override Vector2 ReadJson(JsonReader reader, Type type, Vector2 existing, bool hasExisting, JsonSerializer serializer)
    {
        var place = Vector2.Zero;
        while (reader.Read() && reader.TokenType != JsonToken.EndObject)
        {
            var axis = (string?)reader.Value;
            if (axis == "x")
                place.X = (float)(reader.ReadAsDouble() ?? 0);
            else if (axis == "y")
                place.Y = (float)(reader.ReadAsDouble() ?? 0);
            else
            {
                reader.Read();
                reader.Skip();
            }
        }
        return place;
    }
}
