namespace HVT;

public enum ETagBubbleCondition
{
    currentHp = 0,
    cooltime = 1,
    boss = 2,
}

/// <summary>A speech bubble of the next hero, shown beside the button that switches heroes.</summary>
public sealed class TagBubbleInfo : TableInfo<int>
{
    public int key_number;
    public int order;
    public ETagBubbleCondition condition;
    public int condition_value; // only for currentHp: the bubble is shown at or below this HP, in 1/10000 of max. HP
    public bool loop; // repeated every cool_time seconds while the condition holds
    public int cool_time;
    public int duration; // seconds
    public string[] text = []; // localization keys; one is picked at random

    public override int Key => key_number;

    public override void CheckDataValidate()
    {
        foreach (var key in text)
            CheckLocalizedStringExist("t", key);
    }
}
