using Emberwatch.Engine;

namespace HVT;

/// <summary>Comes in the morning and in the evening, plays some battles, takes all that is free and spends what he has.</summary>
internal sealed class SteadyPlayer(HandClock clock)
{
    private const int Patience = 2; // lost tries at one beacon before he does something else

    private readonly PlayedBattles _battles = new(new Ledger());
    private readonly HashSet<EUnlockContent> _known = [.. Player.Unlock._unlockedContents];

    public CharacterCache Hero { get; } = Player.Character.HeroAt(ECharacterPlayState.Main);

    public HeroStrength Strength => Hero.CreateFullStatus() is var status ? new(status.GetValue(EStat.Damage), status.GetValue(EStat.MaxHp)) : default;

    public Ledger Ledger => _battles.Ledger;

    // Of the last day.
    public int Played { get; private set; }
    public int Won { get; private set; }
    public List<string> Opened { get; } = [];

    public void LiveDay(int battles)
    {
        (Played, Won) = (0, 0);
        LiveBattle.Day++;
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
        HeadlessHost.Run(1.1f); // the new day is noticed
        TakeAndSpend();
        for (var lost = 0; battles > 0; battles--)
        {
            if (PlayedBattles.NextBeacon <= PlayedBattles.LastBeacon && lost < Patience && Try(PlayedBattles.NextBeacon) is { } won)
                (Played, Won, lost) = (Played + 1, Won + (won ? 1 : 0), won ? 0 : lost + 1);
            else if (!HeadlessHost.Finish(_battles.Another(Strength)))
                break;
            clock.Now += TimeSpan.FromMinutes(6);
            TakeAndSpend();
        }
        HeadlessHost.Run(1.1f); // new trails are found
        TakeAndSpend();
    }

    public static bool Live;

    private bool? Try(int key)
    {
        if (!Live)
            return HeadlessHost.Finish(_battles.Beacon(key, Strength));
        var stage = Table.Stage[key];
        if (!Player.Currency.HasCurrency(CurrencyKey.Energy, stage.cost_energy))
            return null;
        HeadlessHost.Finish(Ledger.Note("beacons", () => Player.Stage.SendRequest_StageStart(stage)));
        QuestProgress.Add(EQuestConditionType.play_stage);
        LiveBattle.Practice = _battles.Practice;
        var win = false;
        HeadlessHost.Finish(Ledger.Note("beacons", () =>
        {
            win = LiveBattle.Play(key, Strength);
            return Task.CompletedTask;
        }));
        return win;
    }

    private void TakeAndSpend()
    {
        HeadlessHost.Finish(Gifts.TakeAll(Ledger));
        HeadlessHost.Finish(Purse.Spend(Ledger));
    }
}
