namespace HVT;

/// <summary>A step of the survival challenge.</summary>
public sealed class SurvivalInfo : TableInfo<int>
{
    public int key_number;
    public int step;
    public int stage; // the stage of the step
    public string[] reward = []; // sprite names, shown with the texts of reward_amount
    public string[] reward_amount = [];

    public override int Key => key_number;

    public override void CheckDataValidate()
    {
        CheckNumberCompare("reward", reward.Length, reward_amount.Length, ENumberCompare.Equal);
    }
}
