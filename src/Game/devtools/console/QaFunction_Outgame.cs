/*
 * Offers cheats for the lobby: heroes, equipment, account level, tickets, notifications and a few
 * text checks. RegisterCommands binds them and also calls AddProgressCommands, which adds those of
 * the other part of the class. Handlers that need the server are async and are started with
 * Forget, so the console doesn't wait for them; within a handler, the requests are awaited one
 * after another. Handlers that change the player's data directly call Save afterwards to store it.
 */
using Bramwick.QA;

namespace HVT;

/// <summary>Console commands for the lobby, mostly to skip days of progress.</summary>
public sealed partial class QaFunction_Outgame : QaFunctionsBase
{
    /// <summary>
    /// AddTicketAmount gives the same amount of each of these items.
    /// </summary>
    private static readonly int[] s_ticketKeys = [100031, 100032, 100033];

    public override void RegisterCommands()
    {
        AddCommand(new StringCommand<int, int, int>("/character", "캐릭터 세팅", static (key, rank, level) => SetCharacterState(key, rank, level).Forget()));
        AddCommand(new StringCommand("/unequip", "장비 장착해제", static () => UnEquip().Forget()));
        // The keys come last, as one string, because their number varies; Equip splits it.
        AddCommand(new StringCommand<int, int, string>("/equip", "장비 장착", static (reinforce, level, equipKeys) => Equip(reinforce, level, equipKeys).Forget()));
        AddCommand(new StringCommand<int>("/level", "레벨업", LevelUp));
        AddCommand(new StringCommand<int>("/addTime", "#초 추가", static time => AddTime_Sec()));
        AddCommand(new StringCommand<int>("/addDay", "#일 추가", static day => AddDay()));
        AddProgressCommands();
        AddCommand(new StringCommand("/title", "재시작", static () => GameManager.Instance.Restart()));
        AddCommand(new StringCommand("/ticket", "게임모드 티켓 추가", static () => AddTicketAmount(5)));
        AddCommand(new StringCommand<int>("/ticket", "게임모드 티켓 추가", AddTicketAmount));
        AddCommand(new StringCommand("/guide_mission", "가이드미션 완료", static () => Player.GuideMission.SendRequest_CompleteCurrentMissionForce().Forget()));
        AddCommand(new StringCommand<string>("/badwords", "Bad World 체크", static value => QAManager.Write(PlayerOutgamePlayer.IsBadWord(value).ToString())));
        AddCommand(new StringCommand<string>("/specialWords", "특수문자 체크", static value => QAManager.Write(PlayerOutgamePlayer.CheckingSpecialText(value).ToString())));
        AddCommand(new StringCommand("/nickname", "랜덤 닉네임 생성", static () => QAManager.Write(ServerManager.CreateRandomNickname())));
        AddCommand(new StringCommand<int>("/rndScroll", "랜덤스크롤 획득", AddRandomScroll));
        // Shows the puzzle through Setup, without the animated coroutine that the battle command
        // uses.
        AddCommand(new StringCommand<int>("/puzzle", "Puzzle Ui", static chapter => UiManager.Add<Canvas_Puzzle>().Setup(chapter)));
        AddCommand(new KeyCommand(Key.L, "레벨업", LevelUp));
        AddCommand(new ButtonCommand("레벨업", LevelUp));
        foreach (var stage in (ReadOnlySpan<string>)["1-1", "1-2", "1-3", "2-3", "3-3", "4-3", "5-3"])
            AddCommand(new ButtonCommand("스테이지 " + stage, static () => UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.Gear)));
        AddCommand(new ButtonCommand("Canvas_Shop_dev", static () => UiManager.Add<Canvas_Shop_dev>()));
        AddCommand(new ButtonCommand("티켓 추가", static () => AddTicketAmount(5)));
        AddCommand(new ButtonCommand("알림 추가1", static () => Noti(1)));
        AddCommand(new ButtonCommand("알림 추가2", static () => Noti(2)));
        AddCommand(new ButtonCommand("알림 제거1", static () => RemoveNoti(1)));
        AddCommand(new ButtonCommand("알림 제거2", static () => RemoveNoti(2)));
    }

    public static async Task SetCharacterState(int key, int rank, int level)
    {
        // Fails on an unknown key before any request is sent.
        var hero = Player.Character.GetCache(key) ?? throw new ArgumentException($"There is no hero {key}.");
        // Each request is awaited before the next, so the rank and the level are set on a hero who
        // is already unlocked.
        await hero.SendRequest_Unlock_Force();
        await hero.SendRequest_SetRankForce(rank);
        await hero.SendRequest_SetLevelForce(level);
    }

    public static async Task UnEquip()
    {
        EEquipType[] slots = [EEquipType.weapon, EEquipType.belt, EEquipType.armor, EEquipType.glove, EEquipType.shoes, EEquipType.necklet];
        // ToList looks up all slots before the first item is taken off; otherwise the lookups
        // would alternate with the requests. An empty slot gives null and is skipped.
        foreach (var item in slots.Select(Player.Equipment.GetEquippedCacheOrNull).ToList())
            if (item is not null)
                await item.SendRequest_UnequipItem();
    }

    /// <param name="equipKeys">Keys of the equipment table, separated by spaces.</param>
    public static async Task Equip(int reinforce, int level, string equipKeys)
    {
        var items = new List<EquipmentData>();
        // Words that aren't numbers or aren't in the table are skipped silently, so one typo
        // doesn't stop the other items.
        foreach (var word in equipKeys.Split(' '))
            if (int.TryParse(word, out var key) && Table.Equip.TryGetValue(key, out var row))
            {
                var item = new EquipmentData(key) { reinforce = Math.Clamp(reinforce, 0, row.reinforce_max) };
                // The reinforcement has to be limited first, because it raises the highest level:
                // with level_max 20, 5 levels per reinforcement and a reinforcement of 2, the
                // limit is 30, so level 99 becomes 30.
                item.level = Math.Clamp(level, 1, row.level_max + item.reinforce * row.reinforce_level_amount);
                items.Add(item);
            }
        // Runs even if no key was valid, so the command then just takes the equipment off.
        await UnEquip();
        // Equips the items that the inventory returns, not the local ones, which merely describe
        // what to add.
        foreach (var item in await Player.Equipment.SendRequest_AddItemsToInventory(items))
            await item.SendRequest_EquipItem();
    }

    public static void LevelUp()
    {
        // Adds the XP that ExpToLevelUp asks for.
        Player.OutgamePlayer.AddExp(Player.OutgamePlayer.ExpToLevelUp);
        Save();
    }

    public static void LevelUp(int level)
    {
        var from = Player.OutgamePlayer.Level;
        // Summed as long so that a large total can't overflow an int.
        Player.OutgamePlayer.AddExp(Table.Level.Values.Where(row => row.outgame_level >= from && row.outgame_level <= from + level).Sum(static row => (long)row.outgame_xp));
        Save();
    }

    /// <summary>Doesn't add time, despite its name: only updates everything that depends on the clock.</summary>
    public static void AddTime_Sec() => Player.Time.UpdateTime();

    public static void AddDay() => AddTime_Sec();

    public static void AddTicketAmount(int amount)
    {
        // Resets the plays already made in the event dungeons, whatever the amount is.
        foreach (var dungeon in Player.DbContext.Event_dungeon.Values)
            dungeon.playCount = 0;
        // A negative amount counts as 0, so the command can't take tickets away.
        Player.Add(s_ticketKeys.Select(key => new ItemData(key, Math.Max(0, amount))).ToList());
        Save();
    }

    public static void AddRandomScroll(int amount)
    {
        // Turns the random scrolls into concrete ones first, so that the player receives exactly
        // what the result window shows.
        var scrolls = Player.Currency.RollRandomScroll([new ItemData(CurrencyKey.RandomScroll, amount)]);
        Player.Add(scrolls);
        Canvas_ItemResult.Present(scrolls);
    }

    /// <summary>
    /// Schedules the notification 10 seconds ahead, which leaves time to put the app in the
    /// background. Its ID comes from the content type and the index, so RemoveNoti cancels it when
    /// given the same index.
    /// </summary>
    public static void Noti(int index) => NotificationManager_HVT.Instance.SendNotification(
        LocalizationManager.GetLocalizedString("outgame_common_push_expedition_title"),
        LocalizationManager.GetLocalizedString("outgame_common_push_expedition_content"),
        DateTime.Now.AddSeconds(10), NotificationManager_HVT.GetLocalPushId(ENotificationContent.Expedition, index));

    public static void RemoveNoti(int index) => NotificationManager_HVT.Instance.RemoveScheduleNotification(
        NotificationManager_HVT.GetLocalPushId(ENotificationContent.Expedition, index));

    /// <summary>
    /// Isn't awaited, so a handler returns without waiting for the data to be stored.
    /// </summary>
    private static void Save() => Player.DbContext.SaveChanges(false).Forget();
}
