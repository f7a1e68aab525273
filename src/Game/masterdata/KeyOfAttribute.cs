namespace HVT;

/// <summary>
/// Marks hard-coded keys of table rows, so that the <c>check</c> command reports missing rows. Applies to a key, a list of keys,
/// or an enum or class of keys.
/// </summary>
internal sealed class KeyOfAttribute<TRow>() : KeyOfAttribute(typeof(TRow)) where TRow : TableInfo<int>;

[AttributeUsage(AttributeTargets.Field | AttributeTargets.Enum | AttributeTargets.Class)]
internal abstract class KeyOfAttribute(Type rowType) : Attribute
{
    public Type RowType => rowType;
}
