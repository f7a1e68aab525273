namespace HVT;

public enum ETagBubbleCondition
{
    currentHp = 0,
    cooltime = 1,
    boss = 2,
}

/// <summary>What the waiting hero says beside the switch button.</summary>
public sealed class TagBubbleInfo : TableInfo<int>
{
    public int key_number;
    public int order;
    public ETagBubbleCondition condition;
    public int condition_value; // currentHp: at most this fraction, ten-thousandths
    public bool loop; // repeated every cool_time seconds while the condition holds
    public int cool_time;
    public int duration; // seconds
    public string[] text = []; // text keys; one is picked at random

    public override int Key => key_number;

    public override void CheckDataValidate()
    {
        foreach (var key in text)
            CheckLocalizedStringExist("t", key);
    }
}
