namespace Emberwatch.Game.Tests.Accounts;

public sealed class HeroTests : Home
{
    private const int HeroPoint = 100044;

    private static List<CharacterCache> Heroes => Player.Character.CharacterCaches;

    private static CharacterCache First => Heroes[0];

    [Fact]
    public void Levels_and_ranks_are_paid_for_and_teach_what_their_rows_say()
    {
        Assert.False(Finish(First.SendRequest_LevelUp()));
        Give(Gold, 1_000_000);
        Give(HeroPoint, 100_000);
        Give(First.Info.piece_currency, First.Info.rank_cost[1]);
        var (life, gold, cost) = (First.CreateFullStatus().GetValue(EStat.MaxHp), Held(Gold), First.GetLevelUpCost());
        Assert.True(Finish(First.SendRequest_LevelUp()));
        Assert.True(Finish(First.SendRequest_RankUp()));
        Assert.Equal((2, 2, gold - cost[0].amount, 0), (First.Level, First.Rank, Held(Gold), Held(First.Info.piece_currency)));
        Assert.True(First.CreateFullStatus().GetValue(EStat.MaxHp) > life);

        // Skills learned level by level are the same as those restored by a login.
        while (First.Level < 12)
            Finish(First.SendRequest_LevelUp());
        var (grown, skills) = (Stats(First), First.UniqueSkills.ToList());
        LogIn();
        Assert.Equal(grown, Stats(First));
        Assert.Equal(skills, First.UniqueSkills);
        Assert.Equal([EPlayerError._ShortCurrency], Errors);
    }

    [Fact]
    public void What_one_hero_learns_for_all_reaches_all_and_stays_when_developers_turn_the_levels()
    {
        var shared = Table.CharacterUpgrade.Values.First(static row => row.IsGlobal && row.category == "rank" && row.ability == EUpgradeAbility.ability_damage_inc);
        var (teacher, pupil) = (Player.Character.GetCache(shared.character_key)!, Heroes.First(hero => hero.Key != shared.character_key));
        var before = pupil.CreateFullStatus().GetPercentAdd(EStat.Damage);
        Finish(teacher.SendRequest_SetRankForce(shared.rank));
        Finish(pupil.SendRequest_SetLevelForce(30));
        Finish(pupil.SendRequest_SetLevelForce(1));
        Assert.Equal(before + shared.amount.ToRate(), pupil.CreateFullStatus().GetPercentAdd(EStat.Damage), 5);
        var (now, theirs) = (Stats(pupil), Stats(teacher));
        LogIn();
        Assert.Equal((now, theirs), (Stats(Player.Character.GetCache(pupil.Key)!), Stats(Player.Character.GetCache(teacher.Key)!)));
    }

    [Fact]
    public void A_locked_hero_is_unlocked_with_pieces_and_brings_a_picture()
    {
        var hero = Heroes.First(static hero => !hero.Unlocked);
        var picture = Table.CharacterProfile.Values.First(row => row.get_key == hero.Key).key_number;
        Assert.True(Player.OutgamePlayer.IsProfileLocked(picture));
        Finish(hero.SendRequest_LevelUp());
        Finish(hero.SendRequest_Unlock());
        Give(hero.Info.piece_currency, hero.Info.rank_cost[0]);
        Player.Character.UpdateAlert();
        Assert.True(AlertManager.GetAlert(eAlertType.Character));
        Assert.True(Finish(hero.SendRequest_Unlock()));
        Finish(hero.SendRequest_Unlock());
        Assert.Equal((false, hero.Info.rank_cost[1]), (Player.OutgamePlayer.IsProfileLocked(picture), hero.GetRankUpCost().amount));
        Assert.Contains($"\"profiles\":[{picture}]", Stored.Documents["Common"]);
        Assert.True(AlertManager.GetCustomAlert(PlayerOutgamePlayer.GetAlertKey(picture)));
        Assert.Equal([EPlayerError._Locked, EPlayerError._ShortCurrency, EPlayerError._AlreadyBought], Errors);
    }

    [Fact]
    public void Heroes_swap_their_places_in_the_line_up()
    {
        foreach (var hero in Heroes.Take(3))
            Finish(hero.SendRequest_Unlock_Force());
        Assert.Equal([ECharacterPlayState.Main, ECharacterPlayState.Sub, ECharacterPlayState.None], Places());
        Finish(Heroes[1].SendRequest_SetCharacterPlayState(ECharacterPlayState.Main, EPlayStateGroup.Normal));
        Finish(Heroes[2].SendRequest_SetCharacterPlayState(ECharacterPlayState.Sub, EPlayStateGroup.Normal));
        Finish(Heroes[0].SendRequest_SetCharacterPlayState(ECharacterPlayState.Sub2, EPlayStateGroup.Challenge_Survival));
        LogIn();
        Assert.Equal([ECharacterPlayState.None, ECharacterPlayState.Main, ECharacterPlayState.Sub], Places());
        Assert.Equal(ECharacterPlayState.Sub2, Heroes[0].currentPlayState_survival);

        static IEnumerable<ECharacterPlayState> Places() => Heroes.Take(3).Select(static hero => hero.currentPlayState_normal);
    }

    private static string Stats(CharacterCache hero)
    {
        var status = hero.CreateFullStatus();
        return string.Join(' ', Enum.GetValues<EStat>().Select(stat => MathF.Round(status.GetValue(stat), 3)));
    }
}
