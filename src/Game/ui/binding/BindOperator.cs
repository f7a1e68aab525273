namespace HVT;

/// <summary>Leads from a view's value, named by its field, to the operator that shows it. Nobody uses it yet.</summary>
public sealed class DataBinding
{
    [FromTemplate, TemplateName("source")] private string _sourcePath = "";

    public string SourcePath => _sourcePath;

    /// <summary>Who is shown the values now; null while nobody listens.</summary>
    public BindOperator? target { get; set; }

    /// <summary>The widget follows the value from now on, for as long as the value lives.</summary>
    public void Bind(IBindValue b)
    {
        b.ValueChanged += UpdateValue;
        UpdateValue(b.Value);
    }

    public void UpdateValue(object? value)
    {
        if (target.Alive())
            target.Value = value;
    }

    public void Register(BindOperator op) => target = op;

    public void UnRegister(BindOperator op) => target = null;
}

/// <summary>Shows a value of its view. It follows while it is switched on, and what it misses is not repeated. Nobody uses it yet.</summary>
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
    /// <summary>Shows a value even if it is the one that was shown last.</summary>
    public new object? Value { set => SetValue(value); }

    public override void SetValue(object? value)
    {
        if (value is T typed)
            SetValue(typed);
        else if (value is null && default(T) is null)
            SetValue(default(T)!);
        else
            throw new InvalidCastException($"{GetType().Name} '{Object.Name}' shows {typeof(T).Name}, not {value?.GetType().Name ?? "nothing"}.");
    }

    public abstract void SetValue(T value);
}

/// <summary>Shows an object while the value is true. It goes on listening while it is hidden itself. Nobody uses it yet.</summary>
public sealed class GameObjectActiveSetter : BindOperator<bool>
{
    public SceneObject obj = null!;

    public override void SetValue(bool value) => obj.SetActive(value);

    protected override void OnCreate() => binding.Register(this);

    protected override void OnEnable() { }

    protected override void OnDisable() { }

    protected override void OnDestroy() => binding.UnRegister(this);
}

/// <summary>Shows an object while the value is exactly this text. Nobody uses it yet.</summary>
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

/// <summary>Nobody uses it yet.</summary>
public sealed class ImageSpriteSetter : BindOperator<Sprite>
{
    public Image img = null!;

    public override void SetValue(Sprite value) => img.Sprite = value;
}

/// <summary>Nobody uses it yet.</summary>
public sealed class TextTextSetter : BindOperator<string>
{
    public Text text = null!;

    public override void SetValue(string value) => text.Value = value ?? "";
}
