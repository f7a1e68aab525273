namespace HVT;

/// <summary>A playable hero. Stats grow by level_hp and level_dmg per level above 1.</summary>
public sealed class CharacterInfo : TableInfo<int>
{
    public int key_number;
    public string name = "";
    public string desc = "";
    public int hp;
    public int dmg;
    public int move_speed; // hundredths of a world unit per second
    public string resource_icon = "";
    public string resource_portrait = "";
    public string resource_path = "";
    public int critical_rate; // in 1/10000, like the next three fields
    public int critical_damage;
    public int defense;
    public int heal;
    public int level_hp;
    public int level_dmg;
    public int piece_currency; // key of the currency (hero pieces) that unlocks and ranks up this hero
    public int[] rank_cost = []; // number of hero pieces for the next rank, by current rank; index 0 = unlocking the hero
    public bool unlock; // whether new players own this hero

    public override int Key => key_number;

    public string Localized_Name => LocalizationManager.GetLocalizedString(name);

    public float GetMoveSpeed() => move_speed * 0.01f;

    public override void CheckDataValidate()
    {
        CheckSpriteExist("resource_icon", resource_icon);
        CheckSpriteExist("resource_portrait", resource_portrait);
        CheckLocalizedStringExist("name", name);
        CheckResourceExist(EResourceKind.Template, "resource_path", resource_path);
    }
}
