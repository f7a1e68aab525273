namespace HVT;

/// <summary>
/// A row of the const table. Sets the field of <see cref="ConstInfo"/> that is called <see cref="const_name"/>.
/// </summary>
public sealed class ConstInfoRaw : TableInfo<int>
{
    public int key_number;
    public string const_name = "";
    public string const_value = "";

    public override int Key => key_number;
}
