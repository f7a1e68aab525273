namespace HVT;

/// <summary>
/// A league of the boss raid ranking. Rows are sorted from the best league to the worst. The leagues of one group share their id.
/// </summary>
public sealed class BossRankGroupInfo : TableInfo<string>
{
    public int key_number;
    public string id = "";
    public string grade_id = "";
    public int order;

    public override string Key => id;
}
