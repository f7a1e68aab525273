namespace HVT;

/// <summary>The player's account: level, nickname and profile picture.</summary>
public sealed partial class PlayerOutgamePlayer
{
    private LevelSystem m_levelSystem = null!;

    public int Level => SavedData.level;

    /// <summary>XP since the last level-up.</summary>
    public long Exp => SavedData.exp;
    public long ExpToLevelUp => m_levelSystem.GetExpToLevelUp(Level);
    public float ExpRate => (float)Exp / ExpToLevelUp;
    public string NickName => SavedData.nickname ?? "";

    /// <summary>The selected profile picture, or the first one if the table no longer contains it.</summary>
    public int ProfileKey => Table.CharacterProfile.ContainsKey(SavedData.profile) ? SavedData.profile : Table.CharacterProfile.Keys.First();
    public LevelSystem LevelSystem => m_levelSystem;

    private static PlayerData SavedData => Player.DbContext.Player.Entity;

    public void Init()
    {
        m_levelSystem = new LevelSystem([.. Table.Level.Values.Select(static row => row.outgame_xp)], Table.Const.max_outgame_user_level);
        if (SavedData.profile == 0)
            SavedData.profile = ProfileKey;
        UpdateAlert();
    }

    /// <summary>Adds account XP. Grants the rewards and unlocks the features of every level reached. The caller has to save.</summary>
    public void AddExp(long amount)
    {
        var previousLevel = Level;
        (SavedData.level, SavedData.exp) = m_levelSystem.AddExp((Level, Exp), amount);
        if (Level != previousLevel)
            OnLevelUp(previousLevel, Level);
        UiEvents.Raise(UiEvent.UpdateExp);
    }

    /// <summary>Rewards for reaching an account level.</summary>
    public List<ItemData> GetLevelUpRewards(int level)
    {
        var row = Table.Level.Values.First(row => row.outgame_level == level);
        return [new(CurrencyKey.Gold, row.outgame_reward_gold), new(CurrencyKey.Energy, row.outgame_reward_energy)];
    }

    /// <summary>Cheat for the developer console.</summary>
    public void LevelUp(int count)
    {
        for (; count > 0; count--)
            AddExp(ExpToLevelUp - Exp);
    }

    public static string GetAlertKey(int profileKey) => $"profile_{profileKey}";

    public void UpdateAlert() =>
        AlertManager.SetAlert(eAlertType.Profile, Table.CharacterProfile.Keys.Any(static key => AlertManager.GetCustomAlert(GetAlertKey(key))));

    public void UnlockProfile(int profileKey)
    {
        var common = Player.DbContext.Common;
        if (!common.Entity.profiles.Contains(profileKey))
        {
            common.Entity.profiles.Add(profileKey);
            common.IsDirty = true;
        }
        AlertManager.SetCustomAlert(GetAlertKey(profileKey), true);
        UpdateAlert();
    }

    /// <summary>
    /// Changes the profile picture. Doesn't check whether the picture is unlocked, because the screen only offers unlocked
    /// pictures.
    /// </summary>
    public async Task SendRequest_SelectProfile(int profileKey)
    {
        SavedData.profile = profileKey;
        UiEvents.Raise(UiEvent.ProfileChanged);
        await Player.DbContext.SaveChanges(false);
    }

    public bool IsProfileLocked(int profileKey)
    {
        var row = Table.CharacterProfile[profileKey];
        return row.get_type == EProfileUnlockType.character
            ? Player.Character.GetCache(row.get_key)?.Unlocked != true
            : !Player.DbContext.Common.Entity.profiles.Contains(profileKey);
    }

    private void OnLevelUp(int previousLevel, int newLevel)
    {
        Player.Currency.Add(Enumerable.Range(previousLevel + 1, newLevel - previousLevel).SelectMany(GetLevelUpRewards).ToList());
        QuestProgress.Set(EQuestConditionType.achieve_user_level, newLevel);
        UiEvents.Raise(UiEvent.LevelUp, previousLevel, newLevel);
        EUnlockContent[] unlocked = [.. PlayerUnlock.GetContentsUnlockedBetween(previousLevel, newLevel)];
        Player.Unlock.UnlockContent(unlocked);
        Player.Camp_Growth.UpdateAlert();
        Player.EventGrowth.UpdateAlert();
        foreach (var content in unlocked)
            Player.UpdateContentAlert(content);
        TrackingEventManager.Instance.SendTackingEventLevelUp(newLevel);
    }
}
