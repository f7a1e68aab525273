namespace Emberwatch.Game.Tests.Accounts;

public sealed class GearTests : PlayerTestBase
{
    private const int WeaponScroll = 100004;

    private static PlayerEquipment Gear => Player.Equipment;

    private static EquipmentCache Weapon => Gear.GetEquippedCacheOrNull(EEquipType.weapon)!;

    [Theory]
    [InlineData(0, 0, EPlayerError._ShortScroll, EPlayerError._ShortCurrency)]
    [InlineData(1000, 0, EPlayerError._ShortGold, EPlayerError._ShortCurrency)]
    public void Gear_cant_be_upgraded_without_enough_currency(long scrolls, long gold, EPlayerError levelUpError, EPlayerError levelUpAllError)
    {
        Player.Currency.Set(WeaponScroll, scrolls);
        Player.Currency.Set(Gold, gold);
        Assert.False(Finish(Weapon.SendRequest_LevelUp()));
        Assert.False(Finish(Weapon.SendRequest_LevelUpAll()));
        Assert.Equal([levelUpError, levelUpAllError], Errors);
        Assert.Equal((1, scrolls), (Weapon.Level, GetBalance(WeaponScroll)));
    }

    [Fact]
    public void Upgrading_several_levels_at_once_costs_the_same_and_is_fully_refunded()
    {
        var damage = Player.Character.CharacterCaches[0].CreateFullStatus().GetValue(EStat.Damage);
        var cost = Table.Level.Values.Where(static row => row.equip_level is >= 1 and <= 4).ToList();
        Player.Currency.Set(WeaponScroll, cost.Sum(static row => row.equip_scroll));
        Player.Currency.Set(Gold, 1_000_000);
        Assert.True(Finish(Weapon.SendRequest_LevelUpAll()));
        Assert.Equal((5, 0, 1_000_000 - cost.Sum(static row => row.equip_gold), 5), (Weapon.Level, GetBalance(WeaponScroll), GetBalance(Gold), Save.Common.Entity.highest_equip_level));
        Assert.True(Player.Character.CharacterCaches[0].CreateFullStatus().GetValue(EStat.Damage) > damage);
        Finish(Weapon.SendRequest_LevelDown());
        Assert.Equal((1, 1_000_000), (Weapon.Level, GetBalance(Gold)));
        Assert.Equal(damage, Player.Character.CharacterCaches[0].CreateFullStatus().GetValue(EStat.Damage));
        Assert.Empty(Finish(Weapon.SendRequest_LevelDown()));
    }

    [Fact]
    public void Three_equal_pieces_merge_into_the_next_rank_and_the_result_is_equipped()
    {
        var info = Weapon.Info;
        var others = Gear.AddItemsToInventory([new(info.key_number) { level = 2 }, new(info.key_number)]);
        Assert.True(AlertManager.GetAlert(eAlertType.AccessoryMerge));
        Weapon.Data.level = 7;
        Finish(Save.SaveChanges(false));
        LogIn();
        var gold = GetBalance(Gold);
        var report = Finish(Gear.SendRequest_Merge([Weapon.Equipment, .. Gear.Inventory.Where(piece => piece.Key == info.key_number).Select(static piece => piece.Equipment)]));
        var merged = report.resultItems.Single();
        Assert.Equal((info.equip_group, info.equip_rank + 1, 7, true), (merged.Info.equip_group, merged.Info.equip_rank, merged.Level, merged.IsEquipped));
        Assert.Equal(gold + GetTotalUpgradeCost(1), GetBalance(Gold));
        Assert.False(Save.Equipments.ContainsKey(others[0].UID));
        Assert.Same(merged, Weapon);
    }

    [Fact]
    public void Merge_all_keeps_the_highest_levels_and_never_consumes_pieces_of_the_top_rank()
    {
        Gear.AddItemsToInventory([new(Weapon.Key) { level = 2 }, new(Weapon.Key) { level = 2 }]);
        Finish(Gear.SendRequest_MergeAll([.. Gear.Inventory.Append(Weapon).Where(static piece => piece.Key == Weapon.Key).Select(static piece => piece.Equipment)]));
        Assert.Equal(ERank.Good, Weapon.Rank); // the merged weapon is equipped, so the hero is never unarmed

        var info = Table.Equip.Values.First(static row => row is { equip_rank: 1, equip_type: EEquipType.belt });
        var belts = Gear.AddItemsToInventory([.. Enumerable.Range(1, 7).Select(level => new EquipmentData(info.key_number) { level = level })]);
        var report = Finish(Gear.SendRequest_MergeAll(belts.ConvertAll(static piece => piece.Equipment)));
        Assert.Equal([7, 6], report.resultItems.Select(static piece => piece.Level));
        Assert.Equal([5], Gear.Inventory.Where(piece => piece.Key == info.key_number).Select(static piece => piece.Level));

        var best = Gear.AddItemsToInventory([.. Enumerable.Repeat(Table.Equip.Values.First(static row => row.equip_rank == 5).key_number, 3).Select(static key => new EquipmentData(key))]);
        Finish(best[0].SendRequest_EquipItem());
        Assert.Throws<InvalidOperationException>(() => Finish(Gear.SendRequest_Merge(best.ConvertAll(static piece => piece.Equipment))));
        Assert.True(best[0].IsEquipped && best.TrueForAll(piece => Gear.GetCacheOrNull(piece.UID) is not null));
    }

    [Fact]
    public void Reinforcing_consumes_any_item_of_the_same_type_and_can_be_undone()
    {
        var epics = Table.Equip.Values.Where(static row => row is { equip_rank: 4, equip_type: EEquipType.armor }).ToList();
        var pieces = Gear.AddItemsToInventory([new(epics[0].key_number) { level = 5 }, new(epics[^1].key_number)]);
        Assert.NotEqual(pieces[0].Info.equip_group, pieces[1].Info.equip_group);
        Assert.True(Gear.CanReinforceWith(pieces[0].Equipment, pieces[1].Equipment));
        Assert.False(Gear.CanMerge(pieces[0].Equipment));
        var reinforced = Finish(Gear.SendRequest_Reinforce([pieces[0].Equipment, pieces[1].Equipment])).resultItems.Single();
        Assert.Equal((1, 5, epics[0].level_max + epics[0].reinforce_level_amount), (reinforced.Reinforce, reinforced.Level, reinforced.MaxLevel));
        Assert.True(Gear.CanMerge(reinforced.Equipment));
        var (count, gold) = (Gear.Inventory.Count, GetBalance(Gold));
        Assert.Equal(1, Finish(reinforced.SendRequest_ReinforceDown()).refund_ingredients.amount);
        Assert.Equal((count + 1, 0, 1, gold + GetTotalUpgradeCost(4)), (Gear.Inventory.Count, reinforced.Reinforce, reinforced.Level, GetBalance(Gold)));
        Assert.Equal(Gear.GetReinforceDownResultItem(reinforced.Equipment).AllOptions, reinforced.Equipment.AllOptions);
    }

    [Theory]
    [InlineData(EAccSortType.Rank, new[] { 2, 0, 3, 1 })]
    [InlineData(EAccSortType.Level, new[] { 3, 2, 0, 1 })]
    [InlineData(EAccSortType.Type, new[] { 0, 1, 2, 3 })]
    public void Gear_is_sorted_by_the_chosen_order(EAccSortType preset, int[] order)
    {
        List<EquipmentItem> pieces = [New(EEquipType.weapon, 2, 3), New(EEquipType.weapon, 1, 3), New(EEquipType.necklet, 3, 4), New(EEquipType.shoes, 1, 9)];
        var sorted = pieces.ToList();
        Gear.SortItems(sorted, preset);
        Assert.Equal(order, sorted.Select(piece => pieces.IndexOf(piece)));

        static EquipmentItem New(EEquipType type, int rank, int level) =>
            new(Table.Equip.Values.First(row => row.equip_type == type && row.equip_rank == rank), level, 0);
    }

    [Fact]
    public void A_better_piece_shows_a_notification_dot_until_equipped_and_unknown_pieces_stay_in_the_save()
    {
        var better = Gear.AddItemsToInventory([new(Table.Equip.Values.First(static row => row is { equip_rank: 3, equip_type: EEquipType.weapon }).key_number)]).Single();
        Assert.True(AlertManager.GetAlert(eAlertType.AccessoryHighTier));
        var old = Weapon;
        Finish(better.SendRequest_EquipItem());
        Assert.Equal((better, old), (Weapon, Gear.Inventory[^1]));

        Save.Equipments.Add(new EquipmentData(12345) { uid = 99 });
        Finish(Save.SaveChanges(false));
        LogIn();
        Assert.DoesNotContain(Gear.Inventory, static piece => piece.Key == 12345);
        Assert.Contains("12345", Save.Equipments.ToJson());
    }

    /// <summary>Gold cost of all level-ups from level 1 to <paramref name="level"/> + 1.</summary>
    private static int GetTotalUpgradeCost(int level) => Table.Level.Values.Where(row => row.equip_level >= 1 && row.equip_level <= level).Sum(static row => row.equip_gold);
}
