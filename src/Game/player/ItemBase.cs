namespace HVT;

/// <summary>An item that a slot in the UI can show.</summary>
public abstract class ItemBase
{
    public abstract int Key { get; }

    public long Amount { get; set; } = 1;
}

/// <summary>An amount of one currency.</summary>
public sealed class Currency : ItemBase, IComparable<Currency>
{
    public Currency(CurrencyInfo info, long amount) => (Info, Amount) = (info, amount);

    public CurrencyInfo Info { get; }

    public override int Key => Info.key_number;

    public int CompareTo(Currency? other) => Info.CompareTo(other?.Info);
}
