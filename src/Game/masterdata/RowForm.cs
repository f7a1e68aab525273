using System.Numerics;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Text;
using System.Text.Json;

namespace HVT;

/// <summary>Deserializes the rows of one table: reads JSON objects into the fields of the row class.</summary>
internal sealed class RowForm
{
    private readonly FieldInfo[] _fields;
    private readonly byte[][] _names;
    private readonly TableValue.Reader[] _values;

    /// <summary>Bit mask of the int fields with an initializer other than 0. They are set to 0 if the JSON omits them.</summary>
    private readonly ulong _reset;

    /// <param name="fresh">A newly constructed row, to find the fields with an initializer.</param>
    public RowForm(Type type, object fresh)
    {
        _fields = type.GetFields(BindingFlags.Instance | BindingFlags.Public);
        _names = Array.ConvertAll(_fields, static field => Encoding.UTF8.GetBytes(field.Name));
        _values = Array.ConvertAll(_fields, TableValue.Of);
        if (_fields.Length > 64)
            throw new NotSupportedException($"{type.Name} has more than 64 fields.");
        for (var i = 0; i < _fields.Length; i++)
            if (_fields[i].FieldType == typeof(int) && _fields[i].GetValue(fresh) is not 0)
                _reset |= 1ul << i;
    }

    /// <summary>Called with the name of each JSON member that matches no field.</summary>
    public Action<string>? Unknown { get; set; }

    // All tables are read at startup, before tiered compilation would optimize this method.
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public void Read(ref Utf8JsonReader reader, object row, ref string field)
    {
        var seen = 0ul;
        var next = 0;
        while (reader.Read() && reader.TokenType == JsonTokenType.PropertyName)
        {
            var index = Find(ref reader, next);
            field = index < 0 ? "" : _fields[index].Name;
            if (index < 0)
            {
                Unknown?.Invoke(reader.GetString()!);
                reader.Skip();
                continue;
            }
            reader.Read();
            seen |= 1ul << index;
            next = index + 1;
            if (reader.TokenType != JsonTokenType.Null)
                _fields[index].SetValue(row, _values[index](ref reader, _fields[index].FieldType));
        }
        field = "";
        for (var absent = _reset & ~seen; absent != 0; absent &= absent - 1)
            _fields[BitOperations.TrailingZeroCount(absent)].SetValue(row, null);
    }

    /// <summary>
    /// Finds the field of a JSON member. Most rows list their members in field order, so the search starts after the last match.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private int Find(ref Utf8JsonReader reader, int next)
    {
        for (var i = 0; i < _names.Length; i++)
        {
            var index = (next + i) % _names.Length;
            if (reader.ValueTextEquals(_names[index]))
                return index;
        }
        var name = reader.GetString();
        return Array.FindIndex(_fields, field => string.Equals(field.Name, name, StringComparison.OrdinalIgnoreCase));
    }
}
