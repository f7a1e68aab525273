namespace HVT;

/// <summary>Simulates a player who plays every morning and evening, collects free rewards and spends all currencies.</summary>
internal sealed class SteadyPlayer(HandClock clock, int seed, bool live)
{
    private const int Patience = 2; // defeats in one stage before the player does something else

    private readonly PlayedBattles _battles = new(new Ledger(), seed, live);
    private readonly HashSet<EUnlockContent> _known = [.. Player.Unlock._unlockedContents];
    private int _day;

    public CharacterCache Hero { get; } = Player.Character.HeroAt(ECharacterPlayState.Main);

    public HeroStrength Strength => Hero.CreateFullStatus() is var status ? new(status.GetValue(EStat.Damage), status.GetValue(EStat.MaxHp)) : default;

    public Ledger Ledger => _battles.Ledger;

    /// <summary>All attempts to clear a new stage.</summary>
    public List<BeaconTry> Tries { get; } = [];

    /// <summary>Features that were unlocked on the last day.</summary>
    public List<string> Opened { get; } = [];

    public void LiveDay(int battles)
    {
        _day++;
        Opened.Clear();
        var morning = clock.Now;
        Visit(battles - battles / 2);
        clock.Now = morning.AddHours(12);
        Visit(battles / 2);
        clock.Now = morning.AddDays(1);
        _battles.Practice = Math.Min(1, _battles.Practice + 0.5f);
        foreach (var content in Player.Unlock._unlockedContents)
            if (_known.Add(content))
                Opened.Add(content.ToString());
    }

    private void Visit(int battles)
    {
        HeadlessHost.Run(1.1f); // wait until the game has noticed the new day
        TakeAndSpend();
        for (var lost = 0; battles > 0; battles--)
        {
            if (PlayedBattles.NextBeacon <= PlayedBattles.LastBeacon && lost < Patience && TryNext() is { } won)
                lost = won ? 0 : lost + 1;
            else if (!_battles.Another(Strength))
                break;
            clock.Now += TimeSpan.FromMinutes(6);
            TakeAndSpend();
        }
        HeadlessHost.Run(1.1f); // wait until the game has created new expeditions
        TakeAndSpend();
    }

    private bool? TryNext()
    {
        var (beacon, strength, weapon) = (PlayedBattles.NextBeacon, Strength, Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon)?.Info.equip_group ?? 0);
        var won = _battles.TryNext(strength);
        if (won is { } win)
            Tries.Add(new(seed, _day, beacon, win, strength.Damage, strength.Health, weapon));
        return won;
    }

    private void TakeAndSpend()
    {
        HeadlessHost.Finish(Gifts.TakeAll(Ledger));
        HeadlessHost.Finish(Purse.Spend(Ledger));
    }
}
