namespace HVT;

/// <summary>An observable value. Currently unused.</summary>
public interface IBindValue
{
    event Action<object?> ValueChanged;

    object? Value { get; }
}

/// <summary>Currently unused.</summary>
public sealed class BindValue<T> : IBindValue
{
    private T value;

    public BindValue() : this(default!) { }

    public BindValue(T value) => this.value = value;

    public event Action<object?>? ValueChanged;

    event Action<object?> IBindValue.ValueChanged { add => ValueChanged += value; remove => ValueChanged -= value; }

    public T Value
    {
        get => value;
        set
        {
            if (EqualityComparer<T>.Default.Equals(this.value, value))
                return;
            this.value = value;
            ValueChanged?.Invoke(value);
        }
    }

    object? IBindValue.Value => value;
}
