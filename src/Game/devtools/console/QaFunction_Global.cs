/*
 * Registers the commands that are useful in every scene and implements them as static methods,
 * which typed commands, keys and buttons share. Changes to currencies and stage progress are made
 * on the player's data and then saved. Speed changes take a different path in a battle, where the
 * battle manager controls the speed. Much of the work is asynchronous and not awaited, so a
 * command returns before its effect is complete.
 */
using Bramwick.QA;

namespace HVT;

/// <summary>Console commands for all scenes: game speed, currencies, stages and accounts.</summary>
public sealed class QaFunction_Global : QaFunctionsBase
{
    /// <summary>
    /// Lets a float count as x1 or x2 despite small rounding errors: 1.00005 is still x1, 1.001 is
    /// not.
    /// </summary>
    private const float SpeedTolerance = 0.0001f;
    private const int FinalBoss = (int)EBossType.FinalBoss;

    private static readonly int[] s_scrollCurrencyKeys = [100005, 100007, 100008, 100006, 100009, 100004];

    public override void RegisterCommands()
    {
        AddButtonCommands();
        AddCommand(new StringCommand<float>("/speed", "게임속도", speed => SetGameSpeed(speed)));
        AddCommand(new StringCommand("/logout", "로그아웃", Logout));
        AddCommand(new StringCommand<int, long>("/currency", "재화 획득", ChangeCurrency));
        AddCommand(new StringCommand<long>("/scroll", "스크롤 획득", ChangeScroll));
        AddCommand(new StringCommand<long>("/currency_character", "캐릭터 조각 추가", AddCharacterPiece));
        // Two overloads share this name. "/start 3" fits the first by its word count, while
        // "/start 3 2" has one word too many for it and goes to the second.
        AddCommand(new StringCommand<int>("/start", "스테이지 시작", PlayStage));
        AddCommand(new StringCommand<int, string>("/start", "스테이지 시작", PlayStage));
        AddCommand(new StringCommand("/unlock", "컨텐츠 모두 해금", UnlockAll));
        AddCommand(new StringCommand<string, string>("/service", "서비스 장애 (path refuse|fail|hang|break|lose|ok)", LocalServices.SimulateFailure));
        AddCommand(new StringCommand<string, int>("/maintenance", "점검 공지 (everyapp|thisapp|thisappalone|otherapps|off)", LocalServices.SimulateMaintenance));
        // These keys work only while the input line is closed and the player isn't typing, because
        // Canvas_QAController checks that before it runs key commands.
        AddCommand(new KeyCommand<float>(Key.Digit1, "게임속도 x1", SetGameSpeed, 1));
        AddCommand(new KeyCommand<float>(Key.Digit2, "게임속도 x2", SetGameSpeed, 2));
        AddCommand(new KeyCommand<float>(Key.Digit3, "게임속도 x4", SetGameSpeed, 4));
        AddCommand(new KeyCommand<float>(Key.Digit4, "게임속도 x8", SetGameSpeed, 8));
        AddCommand(new KeyCommand(Key.P, "스크린샷", CaptureScreen));
    }

    private static void AddButtonCommands()
    {
        AddCommand(new ButtonCommand("장비 골고루 추가", AddEquipments));
        AddCommand(new ButtonCommand("젬 추가", static () => ChangeCurrency(CurrencyKey.Gem, 500)));
        AddCommand(new ButtonCommand("골드 추가", static () => ChangeCurrency(CurrencyKey.Gold, 100000)));
        AddCommand(new ButtonCommand("에너지 추가", static () => ChangeCurrency(CurrencyKey.Energy, 10)));
        AddCommand(new ButtonCommand("스크롤 추가", static () => ChangeScroll(100)));
        AddCommand(new ButtonCommand("캐릭터 조각 추가", static () => AddCharacterPiece(100)));
        AddCommand(new ButtonCommand("컨텐츠 해금", UnlockAll));
        AddCommand(new ButtonCommand("스테이지 해금", UnlockStage));
        AddCommand(new ButtonCommand("Link Google", static () => GameManager.Instance.LinkFederation(ELoginType.Google).Forget()));
        AddCommand(new ButtonCommand("Link Apple", static () => GameManager.Instance.LinkFederation(ELoginType.Apple).Forget()));
        AddCommand(new ButtonCommand("Google", static () => GameManager.Instance.GoogleLoginAsync().Forget()));
        AddCommand(new ButtonCommand("Apple", static () => GameManager.Instance.AppleLoginAsync().Forget()));
        AddCommand(new ButtonCommand("Logout", Logout));
        AddCommand(new ButtonCommand("Delete", static () => GameManager.Instance.DeleteAccount().Forget()));
        // The loop variable is new in each round, so each button keeps its own speed. Speed 0
        // stops time.
        foreach (var speed in (ReadOnlySpan<float>)[0, 0.5f, 1, 2, 4, 8])
            AddCommand(new ButtonCommand($"속도 x{speed}", () => SetGameSpeed(speed)));
    }

    /// <summary>Sets the time scale. In a battle, normal and double speed also change the player's speed setting.</summary>
    public static void SetGameSpeed(float speed)
    {
        // A negative value typed into the console ends up as an error message there, because
        // RunStringCommand catches the exception.
        ArgumentOutOfRangeException.ThrowIfNegative(speed);
        if (IngameManager.GetInstanceOrNull() is not { } battle)
            Time.Scale = speed;
        else if (Math.Abs(speed - 1) <= SpeedTolerance)
            SetGameSpeedIngame(EGameSpeed.x1);
        else if (Math.Abs(speed - 2) <= SpeedTolerance)
            SetGameSpeedIngame(EGameSpeed.x2);
        else
        {
            // Lifts the console's own pause first, so that the battle runs at the new speed.
            // Speeds other than x1 and x2 leave the player's setting and the speed label alone.
            battle.UnPause(QaFunction_Ingame.INGAME_PAUSE_SOURCE);
            battle.GameSpeed = speed;
        }
    }

    private static void SetGameSpeedIngame(EGameSpeed speed)
    {
        // Besides the battle's speed, the stored setting and the label on screen have to change,
        // or they would disagree with each other.
        IngameManager.Instance.UnPause(QaFunction_Ingame.INGAME_PAUSE_SOURCE);
        GameSettings.GameSpeed.Value = (int)speed;
        IngameManager.Instance.SetGameSpeed(speed);
        UiManager.Get<Canvas_IngameMain>().SetSpeedText(speed);
    }

    /// <summary>Adds or subtracts an amount. The result is at least 0.</summary>
    public static void ChangeCurrency(int key, long amount)
    {
        // Limits a subtraction to what the player owns: with 30 in stock, -100 becomes -30. With
        // nothing in stock it becomes 0, and the method returns without saving.
        amount = Math.Max(amount, -Player.Currency.Get(key));
        if (amount == 0)
            return;
        if (amount > 0)
            Player.Currency.Add(new ItemData(key, amount));
        else
            Player.Currency.Consume(new ItemData(key, -amount));
        Save();
    }

    public static void ChangeScroll(long amount)
    {
        // Each currency is limited by its own stock and saved separately, so a subtraction can
        // take different amounts from each.
        foreach (var key in s_scrollCurrencyKeys)
            ChangeCurrency(key, amount);
    }

    public static void AddCharacterPiece(long amount)
    {
        // Applies the same lower limit as ChangeCurrency to each character currency, but calls Add
        // for negative amounts too and saves once after the loop.
        foreach (var row in Table.Currency.Values.Where(static row => row.sub_type == ECurrencySubType.character))
            Player.Currency.Add(new ItemData(row.key_number, Math.Max(amount, -Player.Currency.Get(row.key_number))));
        Save();
    }

    /// <summary>
    /// Adds a single random item per call, so press the button repeatedly for a mixture.
    /// </summary>
    public static void AddEquipments() =>
        Player.Equipment.SendRequest_AddItemsToInventory([new EquipmentData(Table.Equip.Values.ToList().SelectRandom()!.key_number)]).Forget();

    public static void UnlockAll()
    {
        // The highest level that any level-based unlock asks for. Only the difference is added: if
        // that is 20 and the player is at 12, the player gains 8 levels. Unlocks with other
        // conditions are not considered.
        var highest = Table.Unlock.Values.Where(static row => row.condition_type == EUnlockCondition.level).Max(static row => row.condition_value);
        if (highest > Player.OutgamePlayer.Level)
            Player.OutgamePlayer.LevelUp(highest - Player.OutgamePlayer.Level);
    }

    public static void UnlockStage()
    {
        // Marks the last stage as tried and its final boss as beaten, by editing the stored record
        // directly.
        var record = Player.DbContext.Stage.Entity;
        record.triedStage = StageInfo.LastStageKey;
        record.completedBoss = FinalBoss;
        Save();
    }

    public static void PlayStage(int stageKey) => StartStage(stageKey).Forget();

    /// <param name="stringArgs">If this contains an integer, the battle starts at that speed.</param>
    public static void PlayStage(int stageKey, string stringArgs) => StartStageAtSpeed(stageKey, stringArgs).Forget();

    private static async Task StartStageAtSpeed(int stageKey, string arguments)
    {
        // This check is needed although StartStage has its own: for an unknown key StartStage
        // returns normally, and the wait below would then go on with no battle on its way.
        if (!Table.Stage.ContainsKey(stageKey))
            return;
        await StartStage(stageKey);
        // The speed can only be set once the battle exists and is initialized, which may be some
        // time after the scene change.
        await Async.Until(static () => IngameManager.GetInstanceOrNull() is { Initialized: true });
        // Takes the last word that is an integer of at least 0: "a 2 b 4" gives 4. Other words
        // count as -1, and if nothing else is found, the speed stays as it is. The player's speed
        // setting is not touched.
        if (arguments.Split(' ').Select(static word => int.TryParse(word, out var speed) ? speed : -1).LastOrDefault(static it => it >= 0, -1) is >= 0 and var speed)
            IngameManager.Instance.GameSpeed = speed;
    }

    private static Task StartStage(int stageKey)
    {
        if (!Table.Stage.ContainsKey(stageKey))
            return Task.CompletedTask;
        // Must be set before the scene changes, since it tells the new battle which stage and
        // heroes to use.
        IngameManager.s_startData = new GameInitData { StageKey = stageKey, CharacterKeys = Player.Character.GetPartyHeroKeys(stageKey) };
        return GameManager.Instance.ChangeScene(ESceneName.Ingame);
    }

    private static void CaptureScreen() { } // not implemented: the operating system can take screenshots

    private static void Logout() => GameManager.Instance.Logout().Forget();

    private static void Save() => Player.DbContext.SaveChanges(false).Forget();
}
