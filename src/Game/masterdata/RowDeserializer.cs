using System.Numerics;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Text;
using System.Text.Json;

namespace HVT;

/// <summary>Deserializes the rows of one table: reads JSON objects into the fields of the row class.</summary>
internal sealed class RowDeserializer
{
    private readonly FieldInfo[] _fields;
    private readonly byte[][] _utf8FieldNames;
    private readonly TableValueConverter.ValueReader[] _valueReaders;

    /// <summary>
    /// Bit mask of the int fields whose initializer isn't 0. If the JSON omits such a field, it has to be set to 0.
    /// </summary>
    private readonly ulong _zeroIfMissingMask;

    /// <param name="defaultRow">A newly constructed row, to find the fields with an initializer.</param>
    public RowDeserializer(Type type, object defaultRow)
    {
        _fields = type.GetFields(BindingFlags.Instance | BindingFlags.Public);
        _utf8FieldNames = Array.ConvertAll(_fields, static field => Encoding.UTF8.GetBytes(field.Name));
        _valueReaders = Array.ConvertAll(_fields, TableValueConverter.GetReader);
        if (_fields.Length > 64)
            throw new NotSupportedException($"{type.Name} has more than 64 fields.");
        for (var i = 0; i < _fields.Length; i++)
            if (_fields[i].FieldType == typeof(int) && _fields[i].GetValue(defaultRow) is not 0)
                _zeroIfMissingMask |= 1ul << i;
    }

    /// <summary>Called with the name of each JSON member that matches no field.</summary>
    public Action<string>? OnUnknownMember { get; set; }

    /// <summary>Reads the next JSON object into a row.</summary>
    /// <param name="field">Receives the name of the field that is being read, for error messages.</param>
    // Optimize at the first call: all tables are read at startup, before tiered compilation would optimize this method.
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public void Read(ref Utf8JsonReader reader, object row, ref string field)
    {
        var readMask = 0ul;
        var next = 0;
        while (reader.Read() && reader.TokenType == JsonTokenType.PropertyName)
        {
            var index = FindFieldIndex(ref reader, next);
            field = index < 0 ? "" : _fields[index].Name;
            if (index < 0)
            {
                OnUnknownMember?.Invoke(reader.GetString()!);
                reader.Skip();
                continue;
            }
            reader.Read();
            readMask |= 1ul << index;
            next = index + 1;
            if (reader.TokenType != JsonTokenType.Null)
                _fields[index].SetValue(row, _valueReaders[index](ref reader, _fields[index].FieldType));
        }
        field = "";
        for (var missingMask = _zeroIfMissingMask & ~readMask; missingMask != 0; missingMask &= missingMask - 1)
            _fields[BitOperations.TrailingZeroCount(missingMask)].SetValue(row, null);
    }

    /// <summary>
    /// Finds the field of a JSON member. Most rows list their members in field order, so the search starts after the last match.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private int FindFieldIndex(ref Utf8JsonReader reader, int startIndex)
    {
        for (var i = 0; i < _utf8FieldNames.Length; i++)
        {
            var index = (startIndex + i) % _utf8FieldNames.Length;
            if (reader.ValueTextEquals(_utf8FieldNames[index]))
                return index;
        }
        var name = reader.GetString();
        return Array.FindIndex(_fields, field => string.Equals(field.Name, name, StringComparison.OrdinalIgnoreCase));
    }
}
