namespace HVT;

/// <summary>An expedition that a camp slot can offer.</summary>
public sealed class ExpeditionInfo : TableInfo<int>
{
    public int key_number;
    public string resource = "";
    public string name = "";
    public int group; // each camp slot offers expeditions of one group
    public int gacha;
    public int max_chr_count; // despite its name, the exact number of heroes required
    public int time; // seconds
    public int[] reward = []; // currency keys
    public Vector2Int[] reward_amount = []; // min. and max. amount of each reward; "min_max" in the table

    public override int Key => key_number;

    public string Name_Localized => LocalizationManager.GetLocalizedString(name);

    public override void CheckDataValidate()
    {
        CheckLocalizedStringExist("name", name);
    }
}
