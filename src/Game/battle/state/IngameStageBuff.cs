namespace HVT;

/// <summary>Random buffs of this run, in addition to those that its stage always has.</summary>
public sealed class IngameStageBuff
{
    public readonly int rerollCostKey = CurrencyKey.Gem;

    private IngameSaveData_StageBuff _data = new();

    public bool stageBuffReceived => _data.buffs.Count > 0;

    /// <summary>Whether the buffs have just been rolled and the player hasn't seen them yet.</summary>
    public bool HasUnseenBuffs { get; set; }

    /// <summary>Applies the buffs of a resumed run. Called before the map is loaded.</summary>
    public void Init()
    {
        _data = IngamePlayer.CurrentRun.stageBuff;
        foreach (var key in _data.buffs)
            Game.Current.ApplyStageBuff(Table.StageBuff[key]);
    }

    /// <summary>Rolls the buffs of a new run. Does nothing if the run has buffs already.</summary>
    public void GrantBuffs(int count)
    {
        if (count <= 0 || stageBuffReceived)
            return;
        RollStageBuffSelection(count);
        ConfirmSelections();
        HasUnseenBuffs = true;
    }

    private static List<StageBuffInfo> GetCandidates() => [.. Table.StageBuff.Values.Where(static row => row.AppliesTo(Game.Current.CurStage))];

    public void RollStageBuffSelection(int count)
    {
        var rows = GetCandidates();
        count = Math.Min(rows.Count, count);
        var drawn = new List<int>(count);
        for (; count > 0; count--)
        {
            var row = rows.Exists(row => row.daily_gacha > 0) ? rows.SelectWeightRandom(row => row.daily_gacha) : rows.SelectRandom();
            rows.Remove(row!);
            drawn.Add(row!.key_number);
        }
        _data.buffSelections = drawn;
    }

    /// <summary>Replaces the buffs on offer. Unlike in the first roll, all buffs have the same chance.</summary>
    public void RerollStageBuffSelection()
    {
        _data.buffRerollCount++;
        var rows = GetCandidates();
        _data.buffSelections = rows.SelectRandom(Math.Min(rows.Count, _data.buffSelections.Count)).ConvertAll(row => row.key_number);
    }

    public static int GetRerollCost(int previousRerolls) => previousRerolls switch
    {
        0 => Table.Const.buff_reroll_cost_1,
        1 => Table.Const.buff_reroll_cost_2,
        2 => Table.Const.buff_reroll_cost_3,
        3 => Table.Const.buff_reroll_cost_4,
        4 => Table.Const.buff_reroll_cost_5,
        5 => Table.Const.buff_reroll_cost_6,
        6 => Table.Const.buff_reroll_cost_7,
        7 => Table.Const.buff_reroll_cost_8,
        8 => Table.Const.buff_reroll_cost_9,
        _ => Table.Const.buff_reroll_cost_10,
    };

    public int GetCurrentRerollCost() => GetRerollCost(_data.buffRerollCount);

    /// <summary>Replaces the run's buffs with those on offer and applies them.</summary>
    public void ConfirmSelections()
    {
        _data.buffs = _data.buffSelections;
        _data.buffSelections = [];
        foreach (var key in _data.buffs)
            Game.Current.ApplyStageBuff(Table.StageBuff[key]);
    }

    public List<StageBuffInfo> GetStageBuffSelections() => _data.buffSelections.ConvertAll(key => Table.StageBuff[key]);

    public List<StageBuffInfo> GetStageBuffs() => _data.buffs.ConvertAll(key => Table.StageBuff[key]);
}
