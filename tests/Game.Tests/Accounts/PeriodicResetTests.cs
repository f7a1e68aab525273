/*
 * Moves the clock across days and weeks and checks that missions, calendars and dungeons are reset
 * when they should be, and only then. Time passes in two ways: Clock.Now sets the date, and
 * HeadlessHost.RunFor lets the game run on so that it can notice the change. Several tests log in
 * again to see whether the saved state agrees with the state in memory. FulfillAllMissions
 * supplies the progress that makes missions claimable.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>Missions, calendars and dungeons, which are reset every day or week.</summary>
public sealed class PeriodicResetTests : PlayerTestBase
{
    private static readonly EMissionPlace[] s_missionPlaces = [EMissionPlace.daily, EMissionPlace.weekly];

    [Fact]
    public void In_four_weeks_each_mission_pays_once_per_period_and_each_calendar_day_once()
    {
        // The ledger must exist before the first claim. It starts from the initial balances and
        // learns of level-up rewards through an event, as those aren't part of the rewards that a
        // claim returns.
        using var ledger = new Ledger();
        var claims = new Dictionary<int, int>();
        var claimedDays = new Dictionary<EAttendType, int>();
        for (var day = 0; day < 28; day++)
        {
            HeadlessHost.RunFor(1.1f);
            // Logs in again on days 3, 8, 13, 18 and 23, before that day's claims, so the resets
            // must also work from saved data.
            if (day % 5 == 3)
                LogIn();
            FulfillAllMissions();
            foreach (var row in s_missionPlaces.SelectMany(Player.DailyMission.GetMissionInfos))
                for (var attempt = 0; attempt < 2; attempt++)
                    if (Finish(Player.DailyMission.SendRequest_TryCompleteMission(row)) is { } rewards)
                    {
                        ledger.Record(rewards);
                        claims[row.key_number] = claims.GetValueOrDefault(row.key_number) + 1;
                    }
            foreach (var calendar in (AttendSystemCache[])[Player.DailyAttendance.DailyAttend, Player.DailyAttendance.WelcomeAttend])
                for (var order = 1; order <= 7; order++)
                    if (Finish(calendar.SendRequest_Attend(order)) is { } rewards)
                    {
                        ledger.Record(rewards);
                        claimedDays[calendar.AttendType] = claimedDays.GetValueOrDefault(calendar.AttendType) + 1;
                    }
            Clock.Now += TimeSpan.FromDays(1);
        }
        Assert.All(Player.DailyMission.GetMissionInfos(EMissionPlace.daily), row => Assert.Equal(28, claims[row.key_number]));
        // 28 days from a Wednesday on touch five calendar weeks.
        Assert.All(Player.DailyMission.GetMissionInfos(EMissionPlace.weekly), row => Assert.Equal(5, claims[row.key_number]));
        Assert.Equal((28, 7), (claimedDays[EAttendType.loop], claimedDays[EAttendType.welcome]));
        ledger.AssertBalances();
        // The first comparison covers the balances in memory, and the one after the login covers
        // what was saved.
        LogIn();
        ledger.AssertBalances();
    }

    [Fact]
    public void A_claim_across_midnight_pays_once_and_doesnt_affect_the_new_day()
    {
        HeadlessHost.RunFor(1.1f);
        var row = Player.DailyMission.GetMissionInfos(EMissionPlace.daily)[0]; // completed by logging in
        Clock.Now = new(2026, 3, 4, 23, 59, 59, TimeSpan.Zero);
        // The long latency keeps the claim waiting while the clock moves from 23:59:59 to midnight
        // and the game runs on into the new day.
        Server.LatencyFrames = 100;
        var claim = Player.DailyMission.SendRequest_TryCompleteMission(row);
        Clock.Now += TimeSpan.FromSeconds(1);
        HeadlessHost.RunFor(1.1f);
        // The claim began before midnight, so it still pays.
        Assert.NotNull(Finish(claim));
        // Gives calls that are still waiting time to finish before the latency is removed and the
        // player logs in again.
        HeadlessHost.RunFor(10);
        Server.LatencyFrames = 0;
        LogIn();
        // Neither the points nor the completion of the late claim may end up in the new day. The
        // mission can therefore be claimed once more, and only once.
        Assert.Equal((0, false), (GetBalance(CurrencyKey.DailyMissionPoint), Player.DailyMission.IsCompleted(row)));
        Assert.NotNull(Finish(Player.DailyMission.SendRequest_TryCompleteMission(row)));
        Assert.Null(Finish(Player.DailyMission.SendRequest_TryCompleteMission(row)));
    }

    [Fact]
    public void Setting_the_clock_back_resets_the_missions_and_loses_nothing()
    {
        HeadlessHost.RunFor(1.1f);
        var row = Player.DailyMission.GetMissionInfos(EMissionPlace.weekly)[0];
        Assert.NotNull(Finish(Player.DailyMission.SendRequest_TryCompleteMission(row)));
        Assert.NotNull(Finish(Player.DailyAttendance.DailyAttend.SendRequest_Attend(1)));
        var gold = GetBalance(Gold);
        // The saved dates now lie 400 days in the future. A reset that waited for a later date
        // than the saved one would block the missions for that long.
        Clock.Now -= TimeSpan.FromDays(400);
        LogIn();
        HeadlessHost.RunFor(1.1f);
        // Mission progress is reset, while the gold and the calendar's position are kept. The
        // calendar goes on with day 2 instead of starting over.
        Assert.Equal((gold, 0, false, 1), (GetBalance(Gold), GetBalance(CurrencyKey.WeeklyMissionPoint), Player.DailyMission.IsCompleted(row), Player.DailyAttendance.LastOrder));
        Assert.NotNull(Finish(Player.DailyAttendance.DailyAttend.SendRequest_Attend(2)));
    }

    [Fact]
    public void A_new_login_removes_all_listeners_and_timers_of_the_previous_one()
    {
        Player.OutgamePlayer.LevelUp(10);
        FulfillAllMissions();
        // With all daily missions claimed, the first session has nothing left to announce.
        foreach (var row in Player.DailyMission.GetMissionInfos(EMissionPlace.daily))
            Finish(Player.DailyMission.SendRequest_TryCompleteMission(row));
        Assert.False(AlertManager.GetAlert(eAlertType.Mission_Daily));
        // Without its saved documents the account starts afresh, so the new session has daily
        // missions to claim while the old one had none. Leftover listeners would work with that
        // outdated state.
        ServerData.Documents.Clear();
        LogIn();
        Player.OutgamePlayer.LevelUp(10);
        HeadlessHost.RunFor(1.1f);
        Assert.True(AlertManager.GetAlert(eAlertType.Mission_Daily));
        var alertChanges = 0;
        AlertManager.OnAlertChanged += Count;
        Server.Calls.Clear();
        QuestProgress.Add(EQuestConditionType.play_stage);
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.RunFor(1.1f);
        AlertManager.OnAlertChanged -= Count;
        // The alert is already on and must stay on without flickering. A listener of the old
        // session could switch it, and an old timer could add a second server call to the one
        // expected for the new day.
        Assert.Equal((0, 1), (alertChanges, Server.Calls.Count));

        void Count(eAlertType type, bool on) => alertChanges += type == eAlertType.Mission_Daily ? 1 : 0;
    }

    [Fact]
    public void Dungeons_are_open_on_their_weekdays_for_a_limited_number_of_entries()
    {
        HeadlessHost.RunFor(1.1f);
        AddCurrency(Energy, 1000);
        // The digits match DayOfWeek, where Sunday is 0, so this dungeon opens on Monday,
        // Wednesday and Friday. The test starts on a Wednesday, which explains the order of the
        // expected days.
        var dungeon = Player.EventDungeon.GetAllCaches().Find(static it => it.Info.open_day == "1,3,5")!;
        var openDays = new List<DayOfWeek>();
        for (var day = 0; day < 7; day++)
        {
            var (energy, entries) = (GetBalance(Energy), 0);
            // Tries one entry more than the daily limit. With a limit of 2 there are three
            // attempts, of which two may succeed.
            for (var i = 0; i <= dungeon.Info.daily_ticket; i++)
                entries += Finish(dungeon.SendRequest_Play()) ? 1 : 0;
            // Refused entries must not cost energy, neither on closed days nor after the limit is
            // reached.
            Assert.Equal(energy - entries * dungeon.Info.cost_energy, GetBalance(Energy));
            if (entries > 0)
                openDays.Add(Clock.Now.DayOfWeek);
            Assert.Equal(entries == 0 ? 0 : dungeon.Info.daily_ticket, entries);
            Clock.Now += TimeSpan.FromDays(1);
            HeadlessHost.RunFor(1.1f);
        }
        Assert.Equal([DayOfWeek.Wednesday, DayOfWeek.Friday, DayOfWeek.Monday], openDays);
        // A closed day and a used-up limit are reported with the same error.
        Assert.All(Errors, static error => Assert.Equal(EPlayerError.Dungeon_CannotToday, error));
    }

    /// <summary>
    /// Adds 50 to each condition type from patrol to watch_ad. The loop relies on the order of the
    /// enum, so a type placed outside that range gets no progress.
    /// </summary>
    private static void FulfillAllMissions()
    {
        for (var type = EQuestConditionType.patrol; type <= EQuestConditionType.watch_ad; type++)
            QuestProgress.Add(type, 50);
    }
}
