namespace HVT;

/// <summary>Who is lined up for the survival challenge.</summary>
public record struct SurvivalPlayCharacters(int? main, int? sub1, int? sub2);

/// <summary>The survival challenge: steps that are cleared one after the other. Each try costs an entry.</summary>
public sealed class PlayerChallenge_Survival
{
    /// <summary>The preference that holds the chosen step. Without it the first one shows that is not yet cleared.</summary>
    public const string ChoicePreference = "Survival_Step";

    public const int enterCurrencyKey = CurrencyKey.SurvivalEntry;

    private SurvivalPlayCharacters _battleCharacters;

    public int MinStep => 1;

    public int MaxStep { get; private set; }

    /// <summary>The highest one; 0 before the first.</summary>
    public int CompletedStep => Common.challenge_survival_step;

    public int PossibleTryCount => (int)Player.Currency.Get(enterCurrencyKey);

    public int MaxTryCount => Table.Currency[enterCurrencyKey].charge_max;

    private static CommonData Common => Player.DbContext.Common.Entity;

    public void Init()
    {
        MaxStep = Table.Survival.Values.Max(static row => row.step);
        UpdateBattleCharacters();
    }

    public void UpdateAlert() { } // the challenge has no red dot

    public SurvivalPlayCharacters GetBattleCharacters() => _battleCharacters;

    /// <summary>After the survival line-up has changed.</summary>
    public void UpdateBattleCharacters()
    {
        _battleCharacters = new(At(ECharacterPlayState.Main), At(ECharacterPlayState.Sub), At(ECharacterPlayState.Sub2));

        static int? At(ECharacterPlayState place) => Player.DbContext.CharacterPlayState.Values
            .FirstOrDefault(it => it.group == (int)EPlayStateGroup.Challenge_Survival && it.playState == (int)place)?.chrkey;
    }

    /// <summary>Pays a try. Whoever calls starts the battle.</summary>
    public async Task<bool> SendRequest_Play()
    {
        if (!Player.Currency.TryConsume(enterCurrencyKey, 1))
            return Player.Refuse(EPlayerError._ShortCurrency);
        await Player.DbContext.SaveChanges(false);
        return true;
    }

    /// <summary>The stage's end saves.</summary>
    public void OnSuccessStep(int stageKey)
    {
        var step = Table.Stage[stageKey].stage_num;
        if (CompletedStep >= step)
            return;
        QuestProgress.Set(EQuestConditionType.achieve_survival_stage, step);
        Common.challenge_survival_step = step;
        Preferences.Delete(ChoicePreference); // the next one waits
    }
}
