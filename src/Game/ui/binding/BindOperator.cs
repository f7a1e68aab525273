namespace HVT;

/// <summary>Connects a field of a view, given by name, with the component that displays its value. Currently unused.</summary>
public sealed class DataBinding
{
    [FromTemplate, TemplateName("source")] private string _sourcePath = "";

    public string SourcePath => _sourcePath;

    /// <summary>The component that displays the values; null while that component is disabled.</summary>
    public BindOperator? target { get; set; }

    /// <summary>Subscribes to a value. There is no way to unsubscribe: the binding exists as long as the value.</summary>
    public void Bind(IBindValue b)
    {
        b.ValueChanged += UpdateValue;
        UpdateValue(b.Value);
    }

    public void UpdateValue(object? value)
    {
        if (target.IsAlive())
            target.Value = value;
    }

    public void Register(BindOperator op) => target = op;

    public void UnRegister(BindOperator op) => target = null;
}

/// <summary>
/// Base class of components that display a bound value. While disabled, a component misses changes and doesn't catch up on
/// them later. Currently unused.
/// </summary>
public abstract class BindOperator : Component
{
    public DataBinding binding = new();

    private object? curValue;

    public object? Value
    {
        set
        {
            if (ReferenceEquals(value, curValue))
                return;
            curValue = value;
            SetValue(value);
        }
    }

    public abstract void SetValue(object? value);

    protected override void OnEnable() => binding.Register(this);

    protected override void OnDisable() => binding.UnRegister(this);
}

public abstract class BindOperator<T> : BindOperator
{
    /// <summary>Unlike the base property, displays the value even if it hasn't changed.</summary>
    public new object? Value { set => SetValue(value); }

    public override void SetValue(object? value)
    {
        if (value is T typed)
            SetValue(typed);
        else if (value is null && default(T) is null)
            SetValue(default(T)!);
        else
            throw new InvalidCastException($"{GetType().Name} '{Object.Name}' needs a {typeof(T).Name}, not {value?.GetType().Name ?? "null"}.");
    }

    public abstract void SetValue(T value);
}

/// <summary>
/// Activates an object while the bound value is true. Unlike other bind operators, it receives new values even while it is
/// inactive. Currently unused.
/// </summary>
public sealed class GameObjectActiveSetter : BindOperator<bool>
{
    public SceneObject obj = null!;

    public override void SetValue(bool value) => obj.SetActive(value);

    protected override void OnCreate() => binding.Register(this);

    protected override void OnEnable() { }

    protected override void OnDisable() { }

    protected override void OnDestroy() => binding.UnRegister(this);
}

/// <summary>Activates an object while the value equals <see cref="strValue"/>. Currently unused.</summary>
public sealed class GameObjectActiveSetter_string : BindOperator<string>
{
    public string strValue = "";
    public SceneObject obj = null!;

    public override void SetValue(string value)
    {
        if (!string.IsNullOrEmpty(strValue))
            obj.SetActive(value == strValue);
    }
}

/// <summary>Currently unused.</summary>
public sealed class ImageSpriteSetter : BindOperator<Sprite>
{
    public Image img = null!;

    public override void SetValue(Sprite value) => img.Sprite = value;
}

/// <summary>Currently unused.</summary>
public sealed class TextTextSetter : BindOperator<string>
{
    public Text text = null!;

    public override void SetValue(string value) => text.Value = value ?? "";
}
