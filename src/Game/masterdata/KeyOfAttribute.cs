namespace HVT;

/// <summary>
/// The code itself asks for these rows, whatever the tables name: <c>check</c> tells which are missing. Belongs on a key, on a
/// list of keys, and on an enum or a class that holds nothing else.
/// </summary>
internal sealed class KeyOfAttribute<TRow>() : KeyOfAttribute(typeof(TRow)) where TRow : TableInfo<int>;

[AttributeUsage(AttributeTargets.Field | AttributeTargets.Enum | AttributeTargets.Class)]
internal abstract class KeyOfAttribute(Type row) : Attribute
{
    public Type Row => row;
}
