using Emberwatch.Engine;

namespace HVT;

/// <summary>Comes in the morning and in the evening, plays some battles, takes all that is free and spends what he has.</summary>
internal sealed class SteadyPlayer(HandClock clock)
{
    private const int Patience = 2; // lost tries at one beacon before he goes back for more gold

    private readonly HashSet<EUnlockContent> _known = [.. Player.Unlock._unlockedContents];

    public CharacterCache Hero { get; } = Player.Character.HeroAt(ECharacterPlayState.Main);

    public HeroStrength Strength => Hero.CreateFullStatus() is var status ? new(status.GetValue(EStat.Damage), status.GetValue(EStat.MaxHp)) : default;

    // Of the last day.
    public long GoldEarned { get; private set; }
    public long GemsEarned { get; private set; }
    public int Played { get; private set; }
    public int Won { get; private set; }
    public List<string> Opened { get; } = [];

    public void LiveDay(int battles)
    {
        (GoldEarned, GemsEarned, Played, Won) = (0, 0, 0, 0);
        Opened.Clear();
        var morning = clock.Now;
        Visit(battles - battles / 2);
        clock.Now = morning.AddHours(12);
        Visit(battles / 2);
        clock.Now = morning.AddDays(1);
        foreach (var content in Player.Unlock._unlockedContents)
            if (_known.Add(content))
                Opened.Add(content.ToString());
    }

    private void Visit(int battles)
    {
        HeadlessHost.Run(1.1f); // the new day is noticed
        Earn(Gifts.TakeAll);
        HeadlessHost.Finish(Purse.Spend());
        for (var lost = 0; battles > 0; battles--)
        {
            var next = PlayedBattles.NextBeacon;
            var tries = lost < Patience && PlayedBattles.Chance(next - PlayedBattles.FirstBeacon + 1, Strength) > 0.3f;
            bool? end = null;
            Earn(async () => end = await PlayedBattles.Beacon(tries ? next : Math.Max(next - 1, PlayedBattles.FirstBeacon), Strength));
            if (end is not { } won)
                break;
            (Played, Won, lost) = (Played + 1, Won + (won ? 1 : 0), won ? lost : lost + 1);
            clock.Now += TimeSpan.FromMinutes(6);
            Earn(Gifts.TakeAll);
            HeadlessHost.Finish(Purse.Spend());
        }
        Earn(() => PlayedBattles.Others(Strength));
        clock.Now += TimeSpan.FromMinutes(15);
        HeadlessHost.Run(1.1f); // new trails are found
        Earn(Gifts.TakeAll);
        HeadlessHost.Finish(Purse.Spend());
    }

    private void Earn(Func<Task> deed)
    {
        var (gold, gems) = (Player.Currency.Get(CurrencyKey.Gold), Player.Currency.Get(CurrencyKey.Gem));
        HeadlessHost.Finish(deed());
        GoldEarned += Player.Currency.Get(CurrencyKey.Gold) - gold;
        GemsEarned += Player.Currency.Get(CurrencyKey.Gem) - gems;
    }
}
