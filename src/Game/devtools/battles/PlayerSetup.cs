namespace HVT;

/// <summary>
/// Gives a new player the typical levels, talents and equipment of a player whose hero deals this damage. In the battle,
/// <see cref="AdjustStats"/> then sets the exact damage and health.
/// </summary>
/// <param name="Hero">Key of the hero. 0 = Rowan.</param>
/// <param name="Weapon">Equipment group of the weapon. 0 = random.</param>
internal sealed record PlayerSetup(float Damage, float Health, int Hero = 0, int Weapon = 0)
{
    private const int RowanKey = 30001;
    private const float EpicTalentFactor = 0.8f; // players learn the epic talents up to their level x this factor

    public void Apply(int seed)
    {
        var (plan, random) = (ProgressPlan.ForDamage(Damage), new Random(seed));
        Player.DbContext.Player.Entity.level = (int)plan.PlayerLevel;
        Player.Unlock.Init();
        LearnTalents(ETalentType.Basic, plan.PlayerLevel);
        LearnTalents(ETalentType.Epic, plan.PlayerLevel * EpicTalentFactor);
        if (Player.Character.GetCache(Hero) is { } chosen)
        {
            HeadlessHost.RunUntilCompleted(chosen.SendRequest_Unlock_Force());
            HeadlessHost.RunUntilCompleted(chosen.SendRequest_SetCharacterPlayState(ECharacterPlayState.Main, EPlayStateGroup.Normal));
        }
        foreach (var hero in Player.Character.CharacterCaches)
            HeadlessHost.RunUntilCompleted(hero.SendRequest_SetLevelForce((int)MathF.Round(plan.HeroLevel)));
        // GearRank is the average of the six items. At 2.5, three items get rank 2 and three get rank 3.
        var higherRankCount = (int)MathF.Round((plan.GearRank - (int)plan.GearRank) * 6);
        foreach (var (index, equipType) in Enum.GetValues<EEquipType>().Where(static it => it > 0).OrderBy(_ => random.Next()).Index())
        {
            var rank = (int)plan.GearRank + (index < higherRankCount ? 1 : 0);
            var candidates = Table.Equip.Values.Where(row => row.equip_type == equipType && (int)row.equip_rank == rank).ToList();
            var item = equipType == EEquipType.weapon && Weapon > 0 ? candidates.Find(row => row.equip_group == Weapon)! : candidates[plan.StageNumber > 2 ? random.Next(candidates.Count) : 0];
            Player.Equipment.CreateCache(new EquipmentData(item.key_number) { level = Math.Min((int)MathF.Round(plan.GearLevel), item.level_max) }).EquipItem_Internal();
        }
    }

    /// <summary>
    /// Scales the damage and health of all heroes by the same factors: those that give the starting hero, Rowan, exactly
    /// <see cref="Damage"/> and <see cref="Health"/>.
    /// </summary>
    public void AdjustStats(Game game)
    {
        var rowan = Player.Character.GetCache(RowanKey)!.CreateFullStatus();
        foreach (var hero in game.Character.PcCaches)
        {
            Scale(hero.Status, EStat.Damage, Damage / rowan.GetValue(EStat.Damage));
            Scale(hero.Status, EStat.MaxHp, Health / rowan.GetValue(EStat.MaxHp));
            hero.CalcMaxHp();
            hero.Data.hp = hero.MaxHp;
        }
        game.CurPlayer.Init(game.CurPlayer.Cache);

        void Scale(Status<EStat> status, EStat stat, float factor) =>
            status.AddModifier(stat, new StatModifier(status.GetStatOrNull(stat)!.Flat * (factor - 1), EModifierType.Flat, this));
    }

    private static void LearnTalents(ETalentType type, float level)
    {
        var last = Table.Talent.Values.Where(row => row.talent_type == type && row.talent_level <= level).Select(static row => row.order).DefaultIfEmpty().Max();
        HeadlessHost.RunUntilCompleted(Player.Camp_Growth.SendRequest_SetTalentForce(type, last));
    }
}
