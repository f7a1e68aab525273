namespace HVT;

/// <summary>The background of the lobby.</summary>
public enum ELobbyBgType
{
    desert = 0,
    jungle = 1,
    plain = 2,
    cave = 3,
    volcano = 4,
}

/// <summary>A chapter of the world map. The key is the chapter number.</summary>
public sealed class ChapterInfo : TableInfo<int>
{
    public int key_number;
    public int chapter_num;
    public string res_icon = "";
    public string name = "";
    public string desc = "";
    public ELobbyBgType bg_type;

    public override int Key => chapter_num;

    public string ChapterName_Localized => LocalizationManager.GetLocalizedString(name);
    public string ChapterDesc_Localized => LocalizationManager.GetLocalizedString(desc);

    public override void CheckDataValidate()
    {
        CheckSpriteExist("res_icon", res_icon);
        CheckLocalizedStringExist("name", name);
        CheckLocalizedStringExist("desc", desc);
    }
}
