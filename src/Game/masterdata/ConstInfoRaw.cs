namespace HVT;

/// <summary>A row of the const table: sets the field of <see cref="ConstInfo"/> that it names.</summary>
public sealed class ConstInfoRaw : TableInfo<int>
{
    public int key_number;
    public string const_name = "";
    public string const_value = "";

    public override int Key => key_number;
}
