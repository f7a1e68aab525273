/*
 * Follows rewards through the tables, from the rows that give something to the items, drop groups
 * and currencies behind them. A reward key usually names an item, and an item of type Currency
 * names its currency in item_key_number, so the checks resolve keys step by step. Two tests look
 * at single rows and fixed keys, while the others gather keys in sets and search for gaps. All of
 * them only read the tables that the constructor has loaded.
 */
using HVT;

namespace Emberwatch.ContentBuilder.Tests.Tables;

/// <summary>Currencies, rewards and drops: everything can be earned, and every reward can be used where it is given.</summary>
public class ItemTableTests
{
    /// <summary>
    /// Keys of two different tables: Energy is a row of Currency, RewardBox a row of Item.
    /// </summary>
    private const int Energy = 100003, RewardBox = 114001;

    public ItemTableTests() => GameContent.Load();

    [Fact]
    public void Currencies_have_consistent_types()
    {
        using var errors = new ErrorCollector();
        foreach (var goods in Table.Currency.Values)
        {
            var rowName = $"currency {goods.key_number}";
            errors.Require(goods.rank is >= 1 and <= 5, $"{rowName}: rank {goods.rank} is not from 1 to 5");
            errors.Require((goods.item_type == EItemType.Relic) == (goods.sub_type == ECurrencySubType.relic), $"{rowName}: item_type and sub_type must both be relic, or neither");
            // && binds tighter than ||, so other currencies pass at once, and a relic needs both
            // the time and an existing drop group.
            errors.Require(goods.sub_type != ECurrencySubType.relic || goods.relic_open_time > 0 && Table.ItemDrop.ContainsKey(goods.gacha_key), $"{rowName}: a relic needs a research time and a drop group");
            errors.Require(goods.charge_type == ECurrencyChargeType.None || goods.charge_amount > 0 && goods.charge_max > 0, $"{rowName}: charge_amount or charge_max is 0");
        }

        // The range covers 100004 to 100009. Comparing the whole sorted list also catches an
        // additional currency of this type.
        errors.Require(Table.Currency.Values.Where(goods => goods.sub_type == ECurrencySubType.Scroll).Select(goods => goods.key_number).Order().SequenceEqual(Enumerable.Range(100004, 6)),
            "sub_type Scroll must be used by exactly the six currencies from 100004 on");
        // The pattern names the row energy only if it matches, so the start amount is compared
        // only for a currency without recharging.
        errors.Require(Table.Currency[Energy] is { charge_type: ECurrencyChargeType.None } energy && energy.init_amount == Table.Const.energy_charge_max, "energy must start full and must not recharge daily");
        errors.Require(((int[])[100031, 100032]).All(key => Table.Currency[key].charge_type == ECurrencyChargeType.Daily), "challenge tickets must recharge daily");
        errors.Require(((int[])[1, 2, 3]).All(rank => Table.Currency.Values.Any(goods => goods.sub_type == ECurrencySubType.relic && goods.rank == rank)), "there must be relics of the ranks 1 to 3");
    }

    [Fact]
    public void Drops_have_a_chance_and_every_type_of_pickup_can_drop()
    {
        using var errors = new ErrorCollector();
        foreach (var drop in Table.ItemDrop.Values.SelectMany(group => group))
        {
            var rowName = $"item_drop {drop.item_drop_group}";
            // The upper limit of 10000 doesn't apply to rows of drop_type "weight".
            errors.Require(drop.percent > 0 && (drop.drop_type == "weight" || drop.percent <= 10000), $"{rowName}: chance {drop.percent}");
        }

        foreach (var item in Table.Item.Values)
        {
            errors.Require(item.item_amount > 0, $"item {item.key_number}: no amount");
            errors.Require(item.item_type != EItemType.Ingame || item.ingame_resource.Length > 0, $"item {item.key_number}: a pickup needs ingame_resource");
        }

        // Collects the pickup types that occur in at least one drop row. Whether the drop group
        // itself is used anywhere is checked by the last test.
        var dropped = Table.ItemDrop.Values.SelectMany(group => group).Where(drop => Table.Item[drop.reward].item_type == EItemType.Ingame).Select(drop => TableHelpers.GetPickupType(drop.reward)).ToHashSet();
        foreach (var kind in (EIngameItemType[])[
            EIngameItemType.xp, EIngameItemType.gold, EIngameItemType.hp, EIngameItemType.magnet, EIngameItemType.bomb, EIngameItemType.scroll,
            EIngameItemType.skillbox1, EIngameItemType.skillbox2, EIngameItemType.research_point, EIngameItemType.gem, EIngameItemType.relic1])
            errors.Require(dropped.Contains(kind), $"{kind} never drops");
    }

    [Fact]
    public void Rows_that_the_code_refers_to_have_the_expected_type()
    {
        using var errors = new ErrorCollector();
        errors.Require(Table.Item[RewardBox].item_type == EItemType.Ingame && TableHelpers.GetPickupType(RewardBox) == EIngameItemType.box, $"item {RewardBox} must be the breakable box");
        // These keys are fixed, so giving one of these rows another type in the table fails here.
        foreach (var (key, kind) in (ReadOnlySpan<(int, EIngameItemType)>)[
            (250002, EIngameItemType.gold), (250017, EIngameItemType.research_point), (250009, EIngameItemType.equip1), (250010, EIngameItemType.equip2),
            (250011, EIngameItemType.equip3), (250012, EIngameItemType.equip4), (250013, EIngameItemType.equip5)])
            errors.Require(Table.Item_Ingame[key].item_type == kind, $"item_ingame {key} must be {kind}");
    }

    [Fact]
    public void Every_currency_can_be_earned_and_every_item_is_used()
    {
        using var errors = new ErrorCollector();
        // The item column is a list separated by commas, of which only entries with the prefix
        // "item_" count: "item_12" gives key 12. RewardBox is added by hand at the end, so it
        // counts as given without any table row.
        var rewardKeys = Table.BossRankReward.Values.SelectMany(rows => rows).SelectMany(row => row.item.Split(','))
            .Where(entry => entry.StartsWith("item_", StringComparison.Ordinal)).Select(entry => int.Parse(entry["item_".Length..]))
            .Concat(Table.ItemDrop.Values.SelectMany(group => group).Select(drop => drop.reward))
            .Concat(Table.StageReward.Values.SelectMany(row => row.reward))
            .Concat(Table.Attend.Values.SelectMany(row => row.rewards))
            .Concat(Table.Mission.Values.SelectMany(row => row.rewards))
            .Concat(Table.EventGrowth.Values.SelectMany(row => (int[])[row.normal_reward_key, row.premium_reward_key1, row.premium_reward_key2]))
            .Concat(Table.BossPlayReward.Values.SelectMany(rows => rows).SelectMany(row => row.reward_key))
            .Concat(Table.ItemGroup.Values.SelectMany(row => row.initial_item))
            .Concat(Table.Product.Values.Where(row => row.reward_type == ERewardType.Item).SelectMany(row => row.rewards))
            .Append(RewardBox).ToHashSet();
        foreach (var key in Table.Item.Keys)
            errors.Require(rewardKeys.Contains(key), $"item {key} is never given to the player");

        // For products of type Gacha, the first reward is the key of a drop group, not of an item.
        // That is why the item keys above come only from products of type Item.
        var usedDropGroups = Table.Monster.Values.Select(row => row.drop_key).Concat(Table.Stage.Values.SelectMany(row => (int[])[row.clear_reward, row.ingame_box]))
            .Concat(Table.Currency.Values.Select(row => row.gacha_key)).Concat(Table.Product.Values.Where(row => row.reward_type == ERewardType.Gacha).Select(row => row.rewards[0])).ToHashSet();
        foreach (var key in Table.ItemDrop.Keys)
            errors.Require(usedDropGroups.Contains(key), $"drop group {key} is unused");

        // Currencies that recharge (energy, tickets) or are given for random scrolls. The last one isn't available in the
        // game yet.
        int[] otherCurrencies = [100003, .. Enumerable.Range(100004, 6), 100031, 100032, 100033];
        // Item keys are resolved to currency keys first. Expedition rewards already are currency
        // keys, so they join only after that step.
        var earned = rewardKeys.Select(key => Table.Item[key]).Where(item => item.item_type == EItemType.Currency).Select(item => item.item_key_number)
            .Concat(Table.Camp_Expedition.Values.SelectMany(row => row.reward)).Concat(otherCurrencies).ToHashSet();
        // Relics are exempt, so a relic that no item gives is not reported.
        foreach (var goods in Table.Currency.Values.Where(goods => goods.sub_type != ECurrencySubType.relic))
            errors.Require(earned.Contains(goods.key_number), $"currency {goods.key_number} cannot be earned");
    }
}
