/*
 * Carries out the player's actions on a hero: level-up, rank-up, unlocking and the choice of party
 * slots, plus the cheats. The paid actions share one order: check, pay, change the data, apply the
 * effects, save. A failed check changes nothing and is reported through Player.FailWith. Changes
 * go to the hero's data and the records in Player.DbContext, which SaveChanges then stores.
 */
namespace HVT;

public sealed partial class CharacterCache
{
    public async Task<bool> SendRequest_LevelUp()
    {
        var response = CanLevelUp();
        if (response != ELevelUpResponse.Success)
            return Player.FailWith(response switch
            {
                ELevelUpResponse.Fail_MaxLevel => EPlayerError._MaxLevel,
                ELevelUpResponse.Fail_Cost => EPlayerError._ShortCurrency,
                ELevelUpResponse.Fail_Locked => EPlayerError._Locked,
                _ => EPlayerError._Unknown,
            });
        // The cost depends on the current level, so it must be taken before the level goes up.
        Player.Currency.Consume(GetLevelUpCost());
        _data.level++;
        // Level already has the new value here: going from 4 to 5 looks for the row of level 5.
        // Only this row is added, because the earlier ones are already in the stats. A level
        // without a row gives null, which LearnAbility skips.
        LearnAbility(upgradeLevelData.Find(row => row.level == Level));
        RefreshStat();
        return await Save();
    }

    public async Task<bool> SendRequest_RankUp()
    {
        var response = CanRankUp();
        if (response != ERankUpResponse.Success)
            return Player.FailWith(response switch
            {
                ERankUpResponse.Fail_MaxRank => EPlayerError._MaxRank,
                ERankUpResponse.Fail_Cost => EPlayerError._ShortCurrency,
                ERankUpResponse.Fail_Locked => EPlayerError._Locked,
                _ => EPlayerError._Unknown,
            });
        // As with levels, the cost must be read before the rank changes: going from 2 to 3 pays
        // rank_cost[2].
        Player.Currency.Consume(GetRankUpCost());
        _data.rank++;
        LearnAbility(upgradeRankData.Find(row => row.rank == Rank));
        RefreshStat();
        return await Save();
    }

    public async Task<bool> SendRequest_Unlock()
    {
        var response = CanUnlock();
        if (response != EUnlockResponse.Success)
            return Player.FailWith(response switch
            {
                EUnlockResponse.Fail_AlreadyUnlocked => EPlayerError._AlreadyBought,
                EUnlockResponse.Fail_Cost => EPlayerError._ShortCurrency,
                _ => EPlayerError._Unknown,
            });
        // The price is that of a rank-up from rank 0, but the rank itself stays as it is.
        Player.Currency.Consume(GetUnlockCost());
        _data.unlocked = true;
        ReceiveUnlockRewards();
        return await Save();
    }

    /// <summary>Puts this hero in a party slot. If another hero has the slot, the two heroes swap their slots.</summary>
    public async Task SendRequest_SetCharacterPlayState(ECharacterPlayState state, EPlayStateGroup group)
    {
        // Kept because the other hero receives this slot. If A moves from Main to Sub, where B
        // stands, B gets Main.
        var previousState = GetPlayState(group);
        if (previousState == state || !Unlocked)
            return;
        // Swap slots with the hero in the new slot. If the hero leaves the party (None), an unassigned hero takes the old slot;
        // only in the survival party, the slot stays empty.
        if (group == EPlayStateGroup.Normal || state != ECharacterPlayState.None)
            Player.Character.CharacterCaches.Find(hero => hero.Unlocked && hero.GetPlayState(group) == state)?.SetPlayState_Internal(previousState, group);
        // Must come after the search above. Until now this hero still has its old slot, so the
        // search can't find the hero itself.
        SetPlayState_Internal(state, group);
        if (group == EPlayStateGroup.Challenge_Survival)
            Player.Challenge_Survival.UpdateBattleCharacters();
        await Player.DbContext.SaveChanges(false);
    }

    // Cheats for the developer console: free, but limited to valid levels and ranks.

    public Task SendRequest_SetLevelForce(int level)
    {
        // A level of 250 becomes 100, and 0 becomes 1.
        _data.level = Math.Clamp(level, 1, MaxLevel);
        // A forced level can skip rows or go down, so adding one row as in a normal level-up is
        // not enough.
        Player.Character.RelearnAbilities();
        return Save();
    }

    public Task SendRequest_SetRankForce(int rank)
    {
        _data.rank = Math.Clamp(rank, 1, MaxRank);
        Player.Character.RelearnAbilities();
        return Save();
    }

    public async Task SendRequest_Unlock_Force()
    {
        if (Unlocked)
            return;
        // Leaves out the profile that a paid unlock grants.
        _data.unlocked = true;
        await Save();
    }

    /// <summary>
    /// Sets the slot in memory and in the record together, so that both agree. Doesn't save and
    /// doesn't touch other heroes, which is up to the caller.
    /// </summary>
    internal void SetPlayState_Internal(ECharacterPlayState state, EPlayStateGroup group)
    {
        if (group == EPlayStateGroup.Normal)
            currentPlayState_normal = state;
        else
            currentPlayState_survival = state;
        var records = Player.DbContext.CharacterPlayState;
        // Built before the lookup because its PK is the key to search with. It is added only if no
        // record has that key.
        var record = new CharacterPlayStateData { chrkey = Key, group = (int)group, playState = (int)state };
        if (records.TryGetValue(record.PK, out var existing))
            existing.playState = (int)state;
        else
            records.Add(record);
    }

    /// <summary>
    /// Unlocks the first profile that is tied to this hero. Without such a profile, nothing
    /// happens.
    /// </summary>
    private void ReceiveUnlockRewards()
    {
        var profile = Table.CharacterProfile.Values.FirstOrDefault(row => row.get_type == EProfileUnlockType.character && row.get_key == Key);
        if (profile is not null)
            Player.OutgamePlayer.UnlockProfile(profile.key_number);
    }

    /// <summary>
    /// The result is true whenever the method returns, so a failure to save shows only as an
    /// exception.
    /// </summary>
    private static async Task<bool> Save()
    {
        await Player.DbContext.SaveChanges(false);
        Player.Character.UpdateAlert();
        return true;
    }
}
