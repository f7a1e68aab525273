namespace HVT;

public static partial class Table
{
    /// <summary>Checks every row: references, texts, sprites, resources. True when something is wrong; the log names each fault.</summary>
    public static bool VerifyInfo()
    {
        TableInfo.HasError = false;
        Verify(Level.Values);
        Verify(Character.Values);
        Verify(CharacterProfile.Values);
        Verify(CharacterUpgrade.Values);
        Verify(Map.Values);
        Verify(Chapter.Values);
        Verify(Stage.Values);
        Verify(StageReward.Values);
        Verify(StageBuff.Values);
        Verify(Sequence.Values);
        Verify(Wave.Values);
        Verify(Monster.Values);
        Verify(MonsterSkillGroup.Values);
        Verify(MonsterSkill.Values);
        Verify(Projectile.Values);
        Verify(MonsterGroup.Values);
        Verify(ItemDrop.Values);
        Verify(Currency.Values);
        Verify(Item_Ingame.Values);
        Verify(Item.Values);
        Verify(ItemGroup.Values);
        Verify(Skill.Values);
        Verify(SkillLevel.Values);
        Verify(SkillFormula.Values);
        Verify(Equip.Values);
        Verify(EquipTrait.Values);
        Verify(Trait.Values);
        Verify(Talent.Values);
        Verify(Attend.Values);
        Verify(Mission.Values);
        Verify(Product.Values);
        Verify(EventGrowth.Values);
        Verify(Unlock.Values);
        Verify(Challenge.Values);
        Verify(BossSeason.Values);
        Verify(BossRankGroup.Values);
        Verify(BossRankReward.Values);
        Verify(BossPlayReward.Values);
        Verify(Survival.Values);
        Verify(Camp_Expedition.Values);
        Verify(Sound.Values);
        Verify(SoundCategory.Values);
        Verify(TagBubble.Values);
        return TableInfo.HasError;
    }

    private static void Verify<T>(IEnumerable<TableInfo<T>> rows) where T : notnull
    {
        foreach (var row in rows)
            row.CheckDataValidate();
    }

    private static void Verify<T>(IEnumerable<IEnumerable<TableInfo<T>>> lists) where T : notnull
    {
        foreach (var list in lists)
            Verify(list);
    }
}
