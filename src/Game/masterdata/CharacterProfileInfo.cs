namespace HVT;

/// <summary>How a profile picture is unlocked.</summary>
public enum EProfileUnlockType
{
    character = 0,
}

/// <summary>A profile picture that the player can choose.</summary>
public sealed class CharacterProfileInfo : TableInfo<int>
{
    public int key_number;
    public string name = "";
    public string desc = "";
    public string res_icon = "";
    public EProfileUnlockType get_type;
    public int get_key; // key of the hero that unlocks the picture

    public override int Key => key_number;

    public string Name_Localized => LocalizationManager.GetLocalizedString(name);
    public string Desc_Localized => LocalizationManager.GetLocalizedString(desc);

    public override void CheckDataValidate()
    {
        CheckSpriteExist("res_icon", res_icon);
        if (get_type == EProfileUnlockType.character)
            CheckKeyExist(Table.Character.ContainsKey(get_key), "get_key", get_key);
        else
            Assert(false, GetLogText("get_type", get_type, ""));
        CheckLocalizedStringExist("name", name);
        CheckLocalizedStringExist("desc", desc);
    }
}
