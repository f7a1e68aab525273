namespace HVT;

public enum ESoundCategory
{
    none = 0,
    bgm = 1,
    player_skill = 2,
    ingame_item = 3,
    monster_hit = 4,
}

public sealed class SoundInfo : TableInfo<int>
{
    public int key_number;
    public string res = ""; // the clip under "Sounds/"; empty = silent
    public int volume = 100; // percent; 0 (silent) if the JSON omits it
    public int delay; // milliseconds
    public ESoundCategory category;

    public override int Key => key_number;

    public override void CheckDataValidate()
    {
        if (!string.IsNullOrEmpty(res))
            CheckResourceExist(EResourceKind.Sound, "res", "Sounds/" + res);
    }
}
