namespace HVT;

/// <summary>The survival challenge: steps that are cleared one after the other.</summary>
public sealed class PlayerChallenge_Survival
{
    private static CommonData Common => Player.DbContext.Common.Entity;

    /// <summary>The highest one; 0 before the first.</summary>
    public int CompletedStep => Common.challenge_survival_step;

    public void Init() { }

    public void UpdateAlert() { }

    /// <summary>After the survival line-up has changed.</summary>
    public void UpdateBattleCharacters() { }

    /// <summary>The stage's end saves.</summary>
    public void OnSuccessStep(int stageKey)
    {
        var step = Table.Stage[stageKey].stage_num;
        if (CompletedStep >= step)
            return;
        QuestProgress.Set(EQuestConditionType.achieve_survival_stage, step);
        Common.challenge_survival_step = step;
    }
}
