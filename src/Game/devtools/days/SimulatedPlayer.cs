namespace HVT;

/// <summary>Simulates a player who plays every morning and evening, collects free rewards and spends all currencies.</summary>
internal sealed class SimulatedPlayer(ManualClock clock, int seed, bool useAutoPlayer)
{
    private const int MaxDefeatsInARow = 2; // before the simulated player plays other battles for rewards

    private readonly BattleSimulator _battleSimulator = new(new Ledger(), seed, useAutoPlayer);
    private readonly HashSet<EUnlockContent> _knownFeatures = [.. Player.Unlock._unlockedContents];
    private int _day;

    public CharacterCache Hero { get; } = Player.Character.GetHeroInSlot(ECharacterPlayState.Main);

    public HeroStats Stats => Hero.CreateFullStatus() is var status ? new(status.GetValue(EStat.Damage), status.GetValue(EStat.MaxHp)) : default;

    public Ledger Ledger => _battleSimulator.Ledger;

    /// <summary>All attempts to clear a new stage.</summary>
    public List<StageAttempt> Attempts { get; } = [];

    /// <summary>Features that were unlocked on the last simulated day.</summary>
    public List<string> UnlockedFeatures { get; } = [];

    public void SimulateDay(int battleCount)
    {
        _day++;
        UnlockedFeatures.Clear();
        var morning = clock.Now;
        PlaySession(battleCount - battleCount / 2);
        clock.Now = morning.AddHours(12);
        PlaySession(battleCount / 2);
        clock.Now = morning.AddDays(1);
        _battleSimulator.Experience = Math.Min(1, _battleSimulator.Experience + 0.5f);
        foreach (var content in Player.Unlock._unlockedContents)
            if (_knownFeatures.Add(content))
                UnlockedFeatures.Add(content.ToString());
    }

    private void PlaySession(int battleCount)
    {
        HeadlessHost.RunFor(1.1f); // wait until the game has noticed the new day
        CollectAndSpend();
        for (var defeatsInARow = 0; battleCount > 0; battleCount--)
        {
            if (BattleSimulator.NextStage <= BattleSimulator.LastStage && defeatsInARow < MaxDefeatsInARow && PlayNextStage() is { } won)
                defeatsInARow = won ? 0 : defeatsInARow + 1;
            else if (!_battleSimulator.PlayForRewards(Stats))
                break;
            clock.Now += TimeSpan.FromMinutes(6);
            CollectAndSpend();
        }
        HeadlessHost.RunFor(1.1f); // wait until the game has created new expeditions
        CollectAndSpend();
    }

    private bool? PlayNextStage()
    {
        var (stage, stats, weapon) = (BattleSimulator.NextStage, Stats, Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon)?.Info.equip_group ?? 0);
        var won = _battleSimulator.PlayNextStage(stats);
        if (won is { } win)
            Attempts.Add(new(seed, _day, stage, win, stats.Damage, stats.Health, weapon));
        return won;
    }

    private void CollectAndSpend()
    {
        HeadlessHost.RunUntilCompleted(FreeRewards.CollectAll(Ledger));
        HeadlessHost.RunUntilCompleted(PlayerSpending.SpendAllCurrencies(Ledger));
    }
}
