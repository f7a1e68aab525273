namespace Bramwick.Core;

// Each wrapper gives typed access to one preference. The value is read once, and saved on every assignment. Keep shared
// wrappers in static fields: they are structs, so a property would return a copy.

public struct PlayerPrefsInt(string path, int @default = 0)
{
    private int _value = Preferences.GetInt(path, @default);
    private readonly string _path = path;
    private readonly int _default = @default;

    public int Value
    {
        readonly get => _value;
        set
        {
            Preferences.SetInt(_path, value);
            _value = value;
        }
    }

    public void Reset()
    {
        Preferences.Delete(_path);
        _value = _default;
    }

    public static implicit operator int(PlayerPrefsInt prefs) => prefs._value;
}

public struct PlayerPrefsBool(string path, bool @default = false)
{
    private bool _value = Preferences.GetInt(path, @default ? 1 : 0) == 1;
    private readonly string _path = path;
    private readonly bool _default = @default;

    public bool Value
    {
        readonly get => _value;
        set
        {
            Preferences.SetInt(_path, value ? 1 : 0);
            _value = value;
        }
    }

    public void Reset()
    {
        Preferences.Delete(_path);
        _value = _default;
    }

    public static implicit operator bool(PlayerPrefsBool prefs) => prefs._value;
}

/// <summary>Saved as a string, because preferences only support 32-bit numbers. Currently unused.</summary>
public struct PlayerPrefsLong(string path, long @default = 0)
{
    private long _value = Preferences.GetText(path) is { Length: > 0 } text ? long.Parse(text) : @default;
    private readonly string _path = path;

    public long Value
    {
        readonly get => _value;
        set
        {
            Preferences.SetText(_path, value.ToString());
            _value = value;
        }
    }

    public static implicit operator long(PlayerPrefsLong prefs) => prefs._value;
}

public struct PlayerPrefsString(string path, string @default = "")
{
    private string _value = Preferences.GetText(path, @default);
    private readonly string _path = path;

    public string Value
    {
        readonly get => _value;
        set
        {
            Preferences.SetText(_path, value);
            _value = value;
        }
    }

    public static implicit operator string(PlayerPrefsString prefs) => prefs._value;
}

/// <summary>Currently unused.</summary>
public struct PlayerPrefsFloat(string path, float @default = 0f)
{
    private float _value = Preferences.GetFloat(path, @default);
    private readonly string _path = path;

    public float Value
    {
        readonly get => _value;
        set
        {
            Preferences.SetFloat(_path, value);
            _value = value;
        }
    }

    public static implicit operator float(PlayerPrefsFloat prefs) => prefs._value;
}

/// <summary>Saved as the name of the enum member. An unknown name is read as the default.</summary>
public struct PlayerPrefsEnum<T>(string path, T @default) where T : struct, Enum
{
    private T _value = Enum.TryParse<T>(Preferences.GetText(path), out var stored) ? stored : @default;
    private readonly string _path = path;

    public T Value
    {
        readonly get => _value;
        set
        {
            Preferences.SetText(_path, value.ToString());
            _value = value;
        }
    }
}
