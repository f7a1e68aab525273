namespace HVT;

/// <summary>Keys of the heroes in the survival party.</summary>
public record struct SurvivalPlayCharacters(int? main, int? sub1, int? sub2)
{
    /// <summary>The selected heroes, without empty slots.</summary>
    public readonly List<int> HeroKeys => [.. new[] { main, sub1, sub2 }.OfType<int>()];
}

/// <summary>The survival challenge: steps that are cleared in order. Each attempt costs an entry ticket.</summary>
public sealed class PlayerChallenge_Survival
{
    /// <summary>
    /// Name of the preference that stores the selected step. If the preference is missing, the first uncleared step is selected.
    /// </summary>
    public const string SelectedStepPreferenceKey = "Survival_Step";

    public const int enterCurrencyKey = CurrencyKey.SurvivalTicket;

    private SurvivalPlayCharacters _battleCharacters;

    public int MinStep => 1;

    public int MaxStep { get; private set; }

    /// <summary>The highest cleared step; 0 if there is none.</summary>
    public int CompletedStep => Common.challenge_survival_step;

    public int PossibleTryCount => (int)Player.Currency.Get(enterCurrencyKey);

    public int MaxTryCount => Table.Currency[enterCurrencyKey].charge_max;

    private static CommonData Common => Player.DbContext.Common.Entity;

    public void Init()
    {
        MaxStep = Table.Survival.Values.Max(static row => row.step);
        UpdateBattleCharacters();
    }

    public void UpdateAlert() { } // the survival challenge has no notification dot

    public SurvivalPlayCharacters GetBattleCharacters() => _battleCharacters;

    /// <summary>Reads the survival party from the save. Call this after the party has changed.</summary>
    public void UpdateBattleCharacters()
    {
        _battleCharacters = new(GetHeroKey(ECharacterPlayState.Main), GetHeroKey(ECharacterPlayState.Sub), GetHeroKey(ECharacterPlayState.Sub2));

        static int? GetHeroKey(ECharacterPlayState playState) => Player.DbContext.CharacterPlayState.Values
            .FirstOrDefault(it => it.group == (int)EPlayStateGroup.Challenge_Survival && it.playState == (int)playState)?.chrkey;
    }

    /// <summary>Pays the entry ticket. The caller then has to start the battle.</summary>
    public async Task<bool> SendRequest_Play()
    {
        if (!Player.Currency.TryConsume(enterCurrencyKey, 1))
            return Player.FailWith(EPlayerError._ShortCurrency);
        await Player.DbContext.SaveChanges(false);
        return true;
    }

    /// <summary>Updates the highest cleared step after a victory. The caller has to save.</summary>
    public void OnSuccessStep(int stageKey)
    {
        var step = Table.Stage[stageKey].stage_num;
        if (CompletedStep >= step)
            return;
        QuestProgress.Set(EQuestConditionType.achieve_survival_stage, step);
        Common.challenge_survival_step = step;
        Preferences.Delete(SelectedStepPreferenceKey); // without this preference, the screen selects the next uncleared step
    }
}
