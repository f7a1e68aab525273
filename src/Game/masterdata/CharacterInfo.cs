namespace HVT;

/// <summary>A playable hero. Stats grow by level_hp and level_dmg per level above 1.</summary>
public sealed class CharacterInfo : TableInfo<int>
{
    public int key_number;
    public string name = "";
    public string desc = "";
    public int hp;
    public int dmg;
    public int move_speed; // hundredths of a unit per second
    public string resource_icon = "";
    public string resource_portrait = "";
    public string resource_path = "";
    public int critical_rate; // in 1/10000, like the next three fields
    public int critical_damage;
    public int defense;
    public int heal;
    public int level_hp;
    public int level_dmg;
    public int piece_currency; // hero pieces: the currency that unlocks and ranks up this hero
    public int[] rank_cost = []; // hero pieces for the next rank; index = current rank, 0 = unlock
    public bool unlock; // unlocked for new players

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
