namespace HVT;

public enum EPackageType
{
    iap_package = 0,
    iap_period_currency = 1,
    iap_period_function = 2,
}

public enum EFunctionType
{
    remove_ad = 0,
}

/// <summary>The content of a shop package.</summary>
public sealed class ItemGroupInfo : TableInfo<int>
{
    public int key_number;
    public string item_name = "";
    public string item_desc = ""; // displayed as is, not a localization key
    public EPackageType type;
    public string period_type = "";
    public int duration;
    public EFunctionType? func;
    public int[] initial_item = []; // items granted on purchase
    public int[] period_item = []; // items that the package grants over time

    public override int Key => key_number;
}
