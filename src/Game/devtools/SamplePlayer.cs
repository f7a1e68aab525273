using Qels.Common.Proto.Transaction;

namespace HVT;

/// <summary>Logs in a player with some progress, so that screenshots of the lobby aren't empty. The player isn't saved.</summary>
internal static class SamplePlayer
{
    private static readonly (int Key, int Level, int Reinforce)[] s_equippedItems = [(80003, 12, 0), (81012, 8, 0), (82012, 8, 0), (83024, 15, 1), (85001, 5, 0)];
    private static readonly (int Key, int Level)[] s_inventory =
    [
        (81034, 1), (85023, 4), (80023, 1), (83032, 6), (84012, 1), (80031, 3), (81001, 1), (82031, 2), (83001, 1), (84031, 1),
    ];
    private static readonly (int Key, int Amount)[] s_currencies = [(CurrencyKey.Gold, 48_200), (CurrencyKey.WeaponScroll, 14), (CurrencyKey.ArmorScroll, 9), (CurrencyKey.NeckletScroll, 3), (CurrencyKey.GloveScroll, 11), (CurrencyKey.ShoesScroll, 4)];

    private static readonly int[] s_claimedMissions = [65001, 65002, 65101];

    public static void LogIn()
    {
        ServerManager.Server = new InMemoryServer
        {
            Gems = 1240,
            Gifts =
            {
                new UserGift { GiftId = "a", Item = "item_120001", FreeDiaAmount = 40, Message = "A parcel from the camp.\nEat the soup first." },
                new UserGift { GiftId = "b", Message = "Fresh wood for the fire: new caves, a warmer tent, and soup for everybody." },
            },
        };
        HeadlessHost.RunUntilCompleted(GameManager.Instance.Initialize());
        Player.Equipment.RemoveCaches([.. Player.Equipment.EquippedItems, .. Player.Equipment.Inventory]);
        foreach (var (key, level, reinforce) in s_equippedItems)
            Player.Equipment.CreateCache(new EquipmentData(key) { level = level, reinforce = reinforce }).EquipItem_Internal();
        foreach (var (key, level) in s_inventory)
            Player.Equipment.CreateCache(new EquipmentData(key) { level = level });
        Player.Currency.Add([.. s_currencies.Select(static it => new ItemData(it.Key, it.Amount))]);
        AddPlayerProgress();
        AddCampProgress();
    }

    /// <summary>Adds talents, relics and expeditions. Some are completed and some are in progress.</summary>
    private static void AddCampProgress()
    {
        var (save, now, camp, expeditionSlots) = (Player.DbContext, ServerTime.UtcNow, Player.Camp_Research, Player.Camp_Expedition.SlotCaches);
        (save.Camp_growth.Entity.lastOrder_Basic, save.Camp_growth.Entity.lastOrder_Epic) = (45, 2);
        Player.Camp_Growth.CalcAbility();
        Player.Currency.Set(CurrencyKey.ResearchPoint, 340);
        save.Product.Add(new ProductData { key = camp.RelicSlots[1].ProductCache.Key, boughtCount = 1 });
        save.Product.Add(new ProductData { key = camp.RelicSlots[2].ProductCache.Key, boughtCount = 1 });
        foreach (var relic in Table.Currency.Values.Where(static row => row.sub_type == ECurrencySubType.relic).OrderByDescending(static row => row.rank).ThenByDescending(static row => row.key_number))
            camp.AddRelicItems(relic.key_number, relic.rank is 3 or 4 ? 2 : 1);
        for (var slot = 0; slot < 2; slot++)
        {
            camp.RelicSlots[slot].Refresh();
            var relic = camp.AllRelics.FindLast(it => !it.EquippedOnSlot && it.CurrencyInfo.rank == 4 - slot)!;
            camp.RelicSlots[slot].SetRelic(relic);
            relic.StartResearching();
            relic.Data.research_startTime = now - TimeSpan.FromSeconds(relic.ResearchTime - slot * 5040);
        }
        camp.RelicSlots[2].Refresh();
        for (var i = 0; i < 2; i++)
        {
            var expedition = expeditionSlots[i].ExpeditionCache!;
            expedition.StartExpedition([Player.Character.CharacterCaches[i].Key]);
            expedition.Data.startTime = now - TimeSpan.FromSeconds(expedition.ExpeditionTime - i * 1452);
        }
    }

    private static void AddPlayerProgress()
    {
        var (save, now) = (Player.DbContext, ServerTime.UtcNow);
        (save.Player.Entity.level, save.Player.Entity.exp) = (12, 300);
        Player.Unlock.Init();
        (save.Stage.Entity.triedStage, save.Stage.Entity.completedBoss, save.Stage.Entity.receivedStageRewardOrder) = (41012, (int)EBossType.FinalBoss, 1);
        (save.Attendance.Entity.lastOrder, save.WelcomeAttendance.Entity.lastOrder) = (2, 1);
        save.Event_growth.Entity.normal = 10;
        save.Common.Entity.patrolDate = now - new TimeSpan(3, 12, 0);
        Player.Time.UpdateTime(); // creates today's missions
        QuestProgress.Add(EQuestConditionType.play_stage, 4);
        QuestProgress.Add(EQuestConditionType.patrol);
        foreach (var key in s_claimedMissions)
            HeadlessHost.RunUntilCompleted(Player.DailyMission.SendRequest_TryCompleteMission(Table.Mission[key]));
    }
}
