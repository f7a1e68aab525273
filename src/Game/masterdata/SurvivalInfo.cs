namespace HVT;

/// <summary>A step of the survival challenge: the stage to clear, and the rewards to display.</summary>
public sealed class SurvivalInfo : TableInfo<int>
{
    public int key_number;
    public int step;
    public int stage; // stage key
    public string[] reward = []; // sprite names; reward_amount has the text for each
    public string[] reward_amount = [];

    public override int Key => key_number;

    public override void CheckDataValidate()
    {
        CheckNumberCompare("reward", reward.Length, reward_amount.Length, ENumberCompare.Equal);
    }
}
