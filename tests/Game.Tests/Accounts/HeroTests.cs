namespace Emberwatch.Game.Tests.Accounts;

public sealed class HeroTests : PlayerTestBase
{
    private const int HeroPoint = 100044;

    private static List<CharacterCache> Heroes => Player.Character.CharacterCaches;

    private static CharacterCache FirstHero => Heroes[0];

    [Fact]
    public void Levels_and_ranks_cost_currency_and_unlock_the_skills_of_their_table_rows()
    {
        Assert.False(Finish(FirstHero.SendRequest_LevelUp()));
        AddCurrency(Gold, 1_000_000);
        AddCurrency(HeroPoint, 100_000);
        AddCurrency(FirstHero.Info.piece_currency, FirstHero.Info.rank_cost[1]);
        var (maxHp, gold, cost) = (FirstHero.CreateFullStatus().GetValue(EStat.MaxHp), GetBalance(Gold), FirstHero.GetLevelUpCost());
        Assert.True(Finish(FirstHero.SendRequest_LevelUp()));
        Assert.True(Finish(FirstHero.SendRequest_RankUp()));
        Assert.Equal((2, 2, gold - cost[0].amount, 0), (FirstHero.Level, FirstHero.Rank, GetBalance(Gold), GetBalance(FirstHero.Info.piece_currency)));
        Assert.True(FirstHero.CreateFullStatus().GetValue(EStat.MaxHp) > maxHp);

        // Skills learned level by level are the same as those restored by a login.
        while (FirstHero.Level < 12)
            Finish(FirstHero.SendRequest_LevelUp());
        var (stats, skills) = (DescribeStats(FirstHero), FirstHero.UniqueSkills.ToList());
        LogIn();
        Assert.Equal(stats, DescribeStats(FirstHero));
        Assert.Equal(skills, FirstHero.UniqueSkills);
        Assert.Equal([EPlayerError._ShortCurrency], Errors);
    }

    [Fact]
    public void Global_upgrades_of_one_hero_apply_to_all_and_survive_forced_level_changes()
    {
        var upgrade = Table.CharacterUpgrade.Values.First(static row => row.IsGlobal && row.category == "rank" && row.ability == EUpgradeAbility.ability_damage_inc);
        var (upgradedHero, otherHero) = (Player.Character.GetCache(upgrade.character_key)!, Heroes.First(hero => hero.Key != upgrade.character_key));
        var before = otherHero.CreateFullStatus().GetPercentAdd(EStat.Damage);
        Finish(upgradedHero.SendRequest_SetRankForce(upgrade.rank));
        Finish(otherHero.SendRequest_SetLevelForce(30));
        Finish(otherHero.SendRequest_SetLevelForce(1));
        Assert.Equal(before + upgrade.amount.ToRate(), otherHero.CreateFullStatus().GetPercentAdd(EStat.Damage), 5);
        var (otherStats, upgradedStats) = (DescribeStats(otherHero), DescribeStats(upgradedHero));
        LogIn();
        Assert.Equal((otherStats, upgradedStats), (DescribeStats(Player.Character.GetCache(otherHero.Key)!), DescribeStats(Player.Character.GetCache(upgradedHero.Key)!)));
    }

    [Fact]
    public void A_hero_is_unlocked_with_hero_pieces_and_unlocks_a_profile_picture()
    {
        var hero = Heroes.First(static hero => !hero.Unlocked);
        var picture = Table.CharacterProfile.Values.First(row => row.get_key == hero.Key).key_number;
        Assert.True(Player.OutgamePlayer.IsProfileLocked(picture));
        Finish(hero.SendRequest_LevelUp());
        Finish(hero.SendRequest_Unlock());
        AddCurrency(hero.Info.piece_currency, hero.Info.rank_cost[0]);
        Player.Character.UpdateAlert();
        Assert.True(AlertManager.GetAlert(eAlertType.Character));
        Assert.True(Finish(hero.SendRequest_Unlock()));
        Finish(hero.SendRequest_Unlock());
        Assert.Equal((false, hero.Info.rank_cost[1]), (Player.OutgamePlayer.IsProfileLocked(picture), hero.GetRankUpCost().amount));
        Assert.Contains($"\"profiles\":[{picture}]", ServerData.Documents["Common"]);
        Assert.True(AlertManager.GetCustomAlert(PlayerOutgamePlayer.GetAlertKey(picture)));
        Assert.Equal([EPlayerError._Locked, EPlayerError._ShortCurrency, EPlayerError._AlreadyBought], Errors);
    }

    [Fact]
    public void Heroes_swap_their_slots_in_the_party()
    {
        foreach (var hero in Heroes.Take(3))
            Finish(hero.SendRequest_Unlock_Force());
        Assert.Equal([ECharacterPlayState.Main, ECharacterPlayState.Sub, ECharacterPlayState.None], GetSlots());
        Finish(Heroes[1].SendRequest_SetCharacterPlayState(ECharacterPlayState.Main, EPlayStateGroup.Normal));
        Finish(Heroes[2].SendRequest_SetCharacterPlayState(ECharacterPlayState.Sub, EPlayStateGroup.Normal));
        Finish(Heroes[0].SendRequest_SetCharacterPlayState(ECharacterPlayState.Sub2, EPlayStateGroup.Challenge_Survival));
        LogIn();
        Assert.Equal([ECharacterPlayState.None, ECharacterPlayState.Main, ECharacterPlayState.Sub], GetSlots());
        Assert.Equal(ECharacterPlayState.Sub2, Heroes[0].currentPlayState_survival);
        Assert.Equal([Heroes[1].Key, Heroes[2].Key], Player.Character.GetPartyHeroKeys(41001));
        Assert.Equal([Heroes[0].Key, Heroes[1].Key], Player.Character.GetPartyHeroKeys(Table.Survival.Values.First().stage));

        static IEnumerable<ECharacterPlayState> GetSlots() => Heroes.Take(3).Select(static hero => hero.currentPlayState_normal);
    }

    private static string DescribeStats(CharacterCache hero)
    {
        var status = hero.CreateFullStatus();
        return string.Join(' ', Enum.GetValues<EStat>().Select(stat => MathF.Round(status.GetValue(stat), 3)));
    }
}
