using HVT;

namespace Emberwatch.ContentBuilder.Tests.Tables;

/// <summary>Helper methods for the table tests.</summary>
internal static class TableHelpers
{
    public static IEnumerable<(int Number, int Key)> GetLevels(this SkillInfo skill) =>
        ((int[])[skill.level1, skill.level2, skill.level3, skill.level4, skill.level5]).Select((key, i) => (i + 1, key));

    public static IEnumerable<(int From, int To, int Key, int Level)> GetSlots(this MonsterSkillGroupInfo group) =>
        ((ReadOnlySpan<(int From, int To, int Key, int Level)>)[
            (group.skill_hp_from_1, group.skill_hp_to_1, group.skill_key_1, group.skill_level_1),
            (group.skill_hp_from_2, group.skill_hp_to_2, group.skill_key_2, group.skill_level_2),
            (group.skill_hp_from_3, group.skill_hp_to_3, group.skill_key_3, group.skill_level_3),
            (group.skill_hp_from_4, group.skill_hp_to_4, group.skill_key_4, group.skill_level_4),
            (group.skill_hp_from_5, group.skill_hp_to_5, group.skill_key_5, group.skill_level_5)]).ToArray().Where(slot => slot.Key > 0);

    public static IEnumerable<(int Key, int Level)> GetSlots(this EquipTraitInfo traits) =>
        [(traits.trait1, traits.trait1_level), (traits.trait2, traits.trait2_level), (traits.trait3, traits.trait3_level), (traits.trait4, traits.trait4_level), (traits.trait5, traits.trait5_level)];

    /// <summary>The item types that a drop group can give.</summary>
    public static HashSet<EItemType> GetItemTypes(int dropGroup) => [.. Table.ItemDrop[dropGroup].Select(drop => Table.Item[drop.reward].item_type)];

    public static EIngameItemType GetPickupType(int item) => Table.Item_Ingame[Table.Item[item].item_key_number].item_type;

    /// <summary>True for 1, 2, 3 and so on without a gap.</summary>
    public static bool IsConsecutiveFromOne(this IEnumerable<int> numbers) => numbers.Select((number, i) => number == i + 1).All(fits => fits);

    public static bool IsStrictlyIncreasing(this IReadOnlyList<int> numbers) => numbers.Zip(numbers.Skip(1)).All(pair => pair.First < pair.Second);

    /// <summary>
    /// Requires at least one reward, and only rewards that the player can keep: no pickups, which only exist in a battle.
    /// </summary>
    public static void CheckRewards(ErrorCollector errors, string rowName, IReadOnlyCollection<int> items, bool onlyCurrencies = false)
    {
        errors.Require(items.Count > 0, $"{rowName}: no reward");
        foreach (var item in items.Select(key => Table.Item[key]))
            errors.Require(item.item_type == EItemType.Currency || item.item_type == EItemType.Equip && !onlyCurrencies, $"{rowName}: item {item.key_number} can't be given as a reward here");
    }
}
