namespace HVT;

/// <summary>An expedition that a camp slot can offer.</summary>
public sealed class ExpeditionInfo : TableInfo<int>
{
    public int key_number;
    public string resource = "";
    public string name = "";
    public int group; // a slot draws among the rows of its group
    public int gacha;
    public int max_chr_count; // exactly so many heroes go
    public int time; // seconds
    public int[] reward = []; // keys of currencies
    public Vector2Int[] reward_amount = []; // least and most of each, "x_y" in the table

    public override int Key => key_number;

    public string Name_Localized => LocalizationManager.GetLocalizedString(name);

    public override void CheckDataValidate()
    {
        CheckLocalizedStringExist("name", name);
    }
}
