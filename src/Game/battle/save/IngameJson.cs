/*
 * Converts positions between the saved run and JSON; IngameData.JsonSettings registers it, so
 * saving and loading both use it.
 */
using System.Numerics;
using Newtonsoft.Json;

namespace HVT;

/// <summary>
/// Writes a vector as <c>{"x":1,"y":2}</c>. Without this converter, <see cref="WrappedNumberConverter"/> would write each
/// coordinate as an object.
/// </summary>
internal sealed class Vector2Converter : JsonConverter<Vector2>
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
        // An axis that is missing from the file stays 0.
        var vector = Vector2.Zero;
        // Each pass starts at a property name and must consume its value too, so that the next
        // Read lands on a name or the closing brace.
        while (reader.Read() && reader.TokenType != JsonToken.EndObject)
        {
            var axis = (string?)reader.Value;
            if (axis == "x")
                vector.X = (float)(reader.ReadAsDouble() ?? 0);
            else if (axis == "y")
                vector.Y = (float)(reader.ReadAsDouble() ?? 0);
            else
            {
                // Read moves from the unknown name to its value, and Skip then passes over the
                // content if that value is an object or array.
                reader.Read();
                reader.Skip();
            }
        }
        return vector;
    }
}
