namespace HVT;

/// <summary>A mode on the challenge screen.</summary>
public sealed partial class ChallengeInfo : TableInfo<int>
{
    public int key_number;
    public int order;
    public int start_date; // Unix seconds; 0 = always open
    public int end_date;
    public string resource = "";
    public string title = "";
    public int entry_key; // currency of an entry
    public string[] reward = []; // sprite names
    public string banner = ""; // "coming_soon" announces the mode
    public string function = "";

    public override int Key => key_number;

    public override void CheckDataValidate()
    {
        CheckLocalizedStringExist("title", title);
        CheckSpriteExist("resource", resource);
        foreach (var sprite in reward)
            CheckSpriteExist("reward", sprite);
    }
}
