namespace HVT;

/// <summary>Collects all free rewards that the player has unlocked.</summary>
internal static class FreeRewards
{
    private const int ReservedEnergy = 60; // energy that is kept for the battles of the day

    public static MissionInfo? CurrentGuideMission => Table.Mission.Values.FirstOrDefault(static row =>
        row.mission_place == EMissionPlace.guide && row.sequence == Player.DbContext.Common.Entity.guide_mission_order);

    public static async Task CollectAll(Ledger ledger)
    {
        await ledger.Record("calendar", CollectAttendanceRewards);
        if (IsUnlocked(EUnlockContent.patrol))
            await ledger.Record("patrol", CollectPatrolRewards);
        if (IsUnlocked(EUnlockContent.shop))
            await ledger.Record("free shop items", CollectFreeProducts);
        if (Player.Currency.EnergyProduct_Ad.GetLeftBuyCount() > 0)
            await ledger.Record("free energy", Player.Currency.SendRequest_BuyEnergy_Ad);
        await ledger.Record("mail", CollectMail);
        if (IsUnlocked(EUnlockContent.camp_research))
            await ledger.Record("relics", ResearchRelics);
        if (IsUnlocked(EUnlockContent.camp_expedition))
            await ledger.Record("expeditions", RunExpeditions);
        await ledger.Record("guide missions", CollectGuideMissionRewards);
        await ledger.Record("pass", CollectGrowthPassRewards);
        if (IsUnlocked(EUnlockContent.stage_reward))
            await ledger.Record("stage rewards", CollectStageRewards);
        if (IsUnlocked(EUnlockContent.challenge))
            await ledger.Record("raid rewards", CollectBossRaidRewards);
        if (IsUnlocked(EUnlockContent.daily_mission))
            await ledger.Record("missions", CollectMissionRewards);
    }

    private static bool IsUnlocked(EUnlockContent content) => Player.Unlock.IsContentsUnlocked(content);

    private static async Task CollectAttendanceRewards()
    {
        foreach (var calendar in (AttendSystemCache[])[Player.DailyAttendance.DailyAttend, Player.DailyAttendance.WelcomeAttend])
            if (IsUnlocked(calendar.unlockType) && calendar.CanAttendToday())
                await calendar.SendRequest_Attend(Enumerable.Range(1, AttendSystemCache.MAX_ATTEND_DAY).First(calendar.CanAttendDay));
    }

    private static async Task CollectPatrolRewards()
    {
        if (Player.Patrol.GetCurrentPatrolTime().TotalHours > 1)
            await Player.Patrol.Request_ReceivePatrol();
        while (Player.Patrol.AdBoostProduct.GetLeftBuyCount() > 0)
            await Player.Patrol.Request_ReceiveBoost_Ad();
        while (Player.Patrol.EnergyBoostProduct.GetLeftBuyCount() > 0 && Player.Currency.Get(CurrencyKey.Energy) > ReservedEnergy)
            await Player.Patrol.Request_ReceiveBoost_Energy();
    }

    private static async Task CollectFreeProducts()
    {
        var offers = Player.Shop.GetAllProducts().FindAll(static it => it.Info.category is EProductCategory.Shop_Box or EProductCategory.Shop_Gold);
        foreach (var offer in offers.Concat(Player.Shop.GetDailyProducts()).ToList())
            while (offer.Info.pay_type is EPayType.Free or EPayType.Ad && offer.GetLeftBuyCount() > 0)
                await offer.SendRequest_TryPurchase();
    }

    private static async Task CollectMail()
    {
        foreach (var mail in Player.Mail.MailCaches.ToArray())
            if (!mail.Received && mail.HasReward())
                await mail.SendRequest_ReceiveReward();
    }

    private static async Task ResearchRelics()
    {
        var camp = Player.Camp_Research;
        foreach (var slot in camp.RelicSlots)
        {
            if (slot.RelicItem is { ResearchCompleted: true } completed)
                await camp.SendRequest_CompleteRelic(completed);
            if (slot is { IsUnlocked: true, HasRelic: false } && camp.GetRelicsNotResearching().MaxBy(static it => it.CurrencyInfo.rank) is { } next)
                await camp.SendRequest_SetRelicToSlot(next, slot.Index);
        }
    }

    private static async Task RunExpeditions()
    {
        var camp = Player.Camp_Expedition;
        foreach (var slot in camp.SlotCaches.AsEnumerable().Reverse()) // long expeditions first: they have the best rewards
        {
            if (slot.ExpeditionCache is { IsProgressing: true, ExpeditionCompleted: true } completed)
                await camp.SendRequest_Complete(completed);
            var free = Player.Character.CharacterCaches.FindAll(hero => hero.Unlocked && !camp.IsCharacterOnExpedition(hero));
            if (slot.ExpeditionCache is { IsProgressing: false } expedition && free.Count >= expedition.Info.max_chr_count)
                await camp.SendRequest_StartExpedition(expedition, free[..expedition.Info.max_chr_count]);
        }
    }

    private static async Task CollectGuideMissionRewards()
    {
        while (Player.GuideMission.CurrentQuest?.IsAllConditionCompleted() == true)
            await Player.GuideMission.SendRequest_CompleteCurrentMission();
    }

    private static async Task CollectGrowthPassRewards()
    {
        var pass = Player.EventGrowth;
        while (pass.GetReceivedLevel(false) < Math.Min(Player.OutgamePlayer.Level, Table.EventGrowth.Values.Max(static row => row.level)))
            await pass.SendRequest_ReceiveReward(pass.GetReceivedLevel(false) + 1, false);
    }

    private static async Task CollectStageRewards()
    {
        foreach (var reward in Player.Stage.GetAllRewardCaches().OrderBy(static it => it.Info.order))
            if (!reward.WasReceiveReward() && reward.IsUnlocked())
                await reward.SendRequest_ReceiveStageRewards();
    }

    private static async Task CollectBossRaidRewards()
    {
        if (Player.Challenge_BossRaid.CurrentSeasonCache is not { } season)
            return;
        foreach (var reward in season.PlayRewards.Skip(season.PlayRewardReceivedIndex + 1))
            if (season.PlayedCount >= reward.play_time)
                await Player.Challenge_BossRaid.SendRequest_ReceiveBossPlayReward(reward);
    }

    private static async Task CollectMissionRewards()
    {
        var missions = Player.DailyMission;
        foreach (var row in missions.GetMissionInfos(EMissionPlace.daily).Concat(missions.GetMissionInfos(EMissionPlace.weekly)).OrderBy(static row => row.parent))
            if (!missions.IsCompleted(row) && missions.GetMissionOrNull(row)?.IsAllConditionCompleted() == true)
                await missions.SendRequest_TryCompleteMission(row);
    }
}
