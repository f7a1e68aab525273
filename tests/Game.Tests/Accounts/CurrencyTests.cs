/*
 * Checks how currencies are recharged, spent, rolled and granted. The time tests set an amount,
 * move Clock.Now by hand and let the game run briefly so that its regular update notices the
 * change. The others call Player.Currency or Player.Add directly and compare balances, with
 * expected values taken from the game tables where these define them.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

public sealed class CurrencyTests : PlayerTestBase
{
    private static DateTime LastEnergyTime => Save.Common.Entity.energy_lasttime;

    [Theory]
    [InlineData(10, 2.5, 12, 0.5)]
    [InlineData(58, 2.5, 60, 0)]
    [InlineData(60, 2.5, 60, 2.5)]
    [InlineData(75, 2.5, 75, 2.5)]
    [InlineData(10, -9, 10, 0)] // the device's clock was set back
    public void Energy_recharges_over_time_up_to_its_maximum(int initialEnergy, double elapsedIntervals, int expectedEnergy, double remainingIntervals)
    {
        var interval = Table.Const.energy_charge_time;
        Player.Currency.Set(Energy, initialEnergy);
        Save.Common.Entity.energy_lasttime = Clock.Now.UtcDateTime;
        Clock.Now += TimeSpan.FromSeconds(elapsedIntervals * interval);
        HeadlessHost.RunFor(1.1f);
        // From 10 energy, 2.5 intervals give 2 and the half interval stays on the timer. From 58
        // the maximum of 60 is reached and the rest is dropped. At or above the maximum, neither
        // the energy nor the time changes. A time in the future is pulled back to now, without a
        // gain or a loss.
        Assert.Equal((expectedEnergy, remainingIntervals * interval), (GetBalance(Energy), (Clock.Now.UtcDateTime - LastEnergyTime).TotalSeconds));
    }

    [Fact]
    public void Spending_energy_starts_the_recharge_and_reschedules_the_notification()
    {
        Clock.Now += TimeSpan.FromHours(1);
        var (max, interval) = (Table.Const.energy_charge_max, Table.Const.energy_charge_time);
        Player.Currency.Set(Energy, max);
        Player.Currency.TryConsume(Energy, 5);
        var startTime = LastEnergyTime;
        Assert.Equal(Clock.Now.UtcDateTime, startTime);
        Clock.Now += TimeSpan.FromSeconds(10);
        Player.Currency.TryConsume(Energy, 5);
        // The second payment must not restart the running recharge, or frequent spending would
        // delay it again and again.
        Assert.Equal((startTime, max - 10), (LastEnergyTime, GetBalance(Energy)));
        var reminder = Assert.Single(NotificationManager_HVT.Instance.ScheduledNotifications, static it => it.Text == LocalizationManager.GetLocalizedString("outgame_common_push_energy_content"));
        var dueTime = ServerTime.Now.AddSeconds(10 * interval);
        // Reminders due at night move to 8 o'clock: 22 and 3 both become 8, while 20 stays 20.
        Assert.Equal(dueTime.Hour is >= 21 or < 8 ? 8 : dueTime.Hour, reminder.FireTime.Hour);
    }

    [Fact]
    public void A_payment_fails_without_enough_currency()
    {
        Assert.False(Player.Currency.TryConsume(Gold, GetBalance(Gold) + 1));
        Assert.True(Player.Currency.TryConsume(100031 + 999, 0));
        // Gold is listed twice with the full balance each time and the answer is still yes, so the
        // amounts of equal keys aren't added up.
        Assert.True(Player.Currency.HasCurrency([new(Gold, GetBalance(Gold)), new(Gold, GetBalance(Gold))]));
        Assert.Equal(Table.Currency[Gold].init_amount, GetBalance(Gold));
    }

    [Fact]
    public void Random_scrolls_become_scrolls_for_random_gear_slots()
    {
        var rolled = Player.Currency.RollRandomScroll([new(Gold, 100), new(100013, 30), new(100013, 0), new(501, 1, EItemType.Equip), new(501, 1, EItemType.Equip)]);
        Assert.Equal((2, 30), (rolled.Count(static it => it.type == EItemType.Equip), rolled.Where(static it => Table.Currency.GetValueOrDefault(it.key)?.sub_type == ECurrencySubType.Scroll).Sum(static it => it.amount)));
        // Scrolls that land on the same slot must be merged into one entry per currency key, while
        // the two pieces of gear above stay separate.
        Assert.Equal(rolled.Count(static it => it.type == EItemType.Currency), rolled.Where(static it => it.type == EItemType.Currency).DistinctBy(static it => it.key).Count());
    }

    [Fact]
    public void Granted_rewards_are_stored_according_to_their_type()
    {
        var relic = Table.Currency.Values.First(static row => row.sub_type == ECurrencySubType.relic).key_number;
        var (pieces, gold) = (Player.Equipment.Inventory.Count, GetBalance(Gold));
        Player.Add([new(Gold, 100), new(80011, 3, EItemType.Equip), new(900, 1, EItemType.Relic), new(relic, Table.Const.relic_inv_size + 5)]);
        Assert.Equal((gold + 100, pieces + 1), (GetBalance(Gold), Player.Equipment.Inventory.Count));
        // Relics go to their own inventory instead of a balance. The amount exceeds its size by 5,
        // and the surplus is dropped.
        Assert.Equal((Table.Const.relic_inv_size, 0), (Save.Camp_research_relic.Count, GetBalance(relic)));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(9)]
    public void Daily_currencies_recharge_every_day_up_to_their_maximum(int initialAmount)
    {
        var row = Table.Currency.Values.First(static row => row.charge_type == ECurrencyChargeType.Daily);
        HeadlessHost.RunFor(1.1f); // runs the first daily reset
        Player.Currency.Set(row.key_number, initialAmount);
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.RunFor(1.1f);
        // The daily amount never lifts a balance above the maximum, but a balance that is already
        // higher isn't cut down either.
        Assert.Equal(initialAmount >= row.charge_max ? initialAmount : Math.Min(initialAmount + row.charge_amount, row.charge_max), GetBalance(row.key_number));
        HeadlessHost.RunFor(3);
        Assert.Contains($"\"lastPlayTime\":\"{Clock.Now:yyyy-MM-ddTHH:mm:ss}Z\"", ServerData.Documents["Common"]);
    }
}
