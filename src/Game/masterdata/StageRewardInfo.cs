namespace HVT;

public enum EBossType
{
    None = 0,
    MidBoss1 = 1,
    MidBoss2 = 2,
    FinalBoss = 9,
}

/// <summary>A reward for clearing a stage. The rewards are claimed in order.</summary>
public sealed class StageRewardInfo : TableInfo<int>
{
    public int key_number;
    public int stage_key; // the stage to clear
    public string boss_type = ""; // "mid1" or "final"
    public string boss_type_string = ""; // localization key of the boss label
    public int[] reward = [];
    public int order;

    public override int Key => key_number;

    public string LocalizedBossTypeString => LocalizationManager.GetLocalizedString(boss_type_string);

    /// <summary>Returns -1, which is no enum member, if <see cref="boss_type"/> is unknown.</summary>
    public EBossType BossType => boss_type switch
    {
        "mid1" => EBossType.MidBoss1,
        "final" => EBossType.FinalBoss,
        _ => (EBossType)(-1),
    };

    public override void CheckDataValidate()
    {
        foreach (var item in reward)
            CheckKeyExist(Table.Item.ContainsKey(item), "reward", item);
    }
}
