/*
 * Drives the gear and hero screens by tapping controls or calling their click handlers, then
 * checks the player's data against what the screens show. The gear tests add pieces or currency
 * before they open the gear tab, act on the windows reached from it, and compare levels, balances
 * and labels. Tests that count pieces empty the inventory first, so that the totals hold only what
 * the test added. Waits after equipping, merging or clearing windows give the screens frames to
 * redraw before they are read.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Equipping, upgrading, resetting and merging gear in the UI.</summary>
public sealed class GearTests : LobbyTestBase
{
    private const int Axe = 80023; // a rare weapon; 80024 is the same weapon at the next rank

    /// <summary>
    /// Looked up again at each use, so the gear tab has to be selected before the first access.
    /// </summary>
    private static Canvas_EquipMain Gear => GetOpenView<Canvas_EquipMain>();

    [Fact]
    public void A_piece_is_equipped_upgraded_and_reset()
    {
        var axe = AddGear(Axe);
        AddCurrency(Gold, 1_000_000);
        AddCurrency(100004, 500);
        SelectTab(Canvas_Bottom.EBottomTab.Gear);
        // Read before the axe is equipped, so that the comparison below shows that the damage
        // label reacts to the new weapon.
        var before = Gear.textDamage.Value;
        Tap(Gear.invSlots.Items.Find(row => row.Equipment == axe.Equipment)!);
        Tap(GetOpenView<Canvas_EquipDescription>().button_equip);
        Assert.Same(axe, Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon));
        Assert.False(UiManager.Get<Canvas_EquipDescription>().IsActive);
        HeadlessHost.RunFor(0.5f);
        Assert.NotEqual(before, Gear.textDamage.Value);

        Tap(Gear.equipSlots[0]);
        var desc = GetOpenView<Canvas_EquipDescription>();
        // Taken after the currency was added and before the first upgrade, so finding the same
        // balance after the reset proves a full gold refund.
        var gold = GetBalance(Gold);
        Tap(GetVisiblePart(desc.button_levelUp));
        Tap(GetVisiblePart(desc.button_levelUpAll));
        // One tap on the single upgrade takes the axe from level 1 to 2, so a level above 2 shows
        // that the second button raised it further.
        Assert.True(axe.Level > 2);
        Assert.StartsWith($"{axe.Level}/", desc.desc.text_level.Value);
        Tap(desc.button_LevelDown);
        Tap(GetOpenView<Canvas_EquipLevelDown>().btnLevelDown);
        Assert.Equal((1, gold), (axe.Level, GetBalance(Gold)));
        // The range drops the first three characters of the level label, which leaves the bare
        // number to compare.
        Assert.Equal("1", GetOpenView<Canvas_ItemResult>().slotController.rewardSlots_equipment[0].Object.Get<ItemSlot_AccessorySlotBase>()!.text_level.Value[3..]);
        Assert.StartsWith("1/", desc.desc.text_level.Value);
    }

    [Fact]
    public void Three_identical_items_merge_into_a_better_one_and_their_upgrades_are_refunded()
    {
        // The spread copies the inventory into a new collection, so pieces can be removed from the
        // inventory without changing the list that is passed in. Emptying it matters here because
        // the test later expects exactly one weapon.
        Player.Equipment.RemoveCaches([.. Player.Equipment.Inventory]);
        // The levels 4, 3 and 1 differ on purpose: the merged axe must keep the highest, and the
        // level 3 axe gives the gold refund something to pay back.
        EquipmentCache[] axes = [AddGear(Axe, 4), AddGear(Axe, 3), AddGear(Axe)];
        var other = AddGear(81012);
        SelectTab(Canvas_Bottom.EBottomTab.Gear);
        Tap(Gear.mergeButton);
        var mergeScreen = GetOpenView<Canvas_EquipMerge>();
        // The comparison is ordered: the rows with an alert must be exactly the three axes, from
        // level 4 down to level 1. The lone piece of another type must carry no alert.
        Assert.Equal(axes.Select(static axe => axe.Equipment), mergeScreen.invSlots.Items.Where(static row => row.objectAlert.Active).Select(static row => row.Accessory!));
        // Pressed while nothing is selected. The steps below still need all three axes, so this
        // press must not use any of them up.
        Tap(GetVisiblePart(mergeScreen.buttonMerge));
        Tap(FindRow(axes[0]));
        // Other types of gear are hidden.
        Assert.DoesNotContain(mergeScreen.invSlots.Items, row => row.Accessory == other.Equipment && row.Object.Active);
        // The first tap selects the second axe and the next one deselects it, because tapping a
        // selected row toggles it.
        Tap(FindRow(axes[1]));
        Tap(FindRow(axes[1]));
        // A deselected piece isn't dimmed anymore.
        Assert.All(FindRow(axes[1]).objectBlock, static cover => Assert.Equal(0, cover.Alpha));
        Tap(FindRow(axes[1]));
        Tap(FindRow(axes[2]));
        Assert.True(mergeScreen.IsTargetSlotFull() && mergeScreen.buttonMerge.Enable);
        // Tapping a filled ingredient slot is the other way to take a piece out. Index 1 holds
        // axes[1], as it was selected again before axes[2], so its row must become selectable and
        // the merge button must switch off.
        Tap(mergeScreen.mergeTargetSlots[1]);
        Assert.Equal((false, true), (mergeScreen.buttonMerge.Enable, FindRow(axes[1]).IsEnable));
        Tap(FindRow(axes[1]));
        var gold = GetBalance(Gold);
        // The delay keeps the first merge request unanswered while the second tap lands. It goes
        // back to 0 afterwards so that later requests are answered at once.
        Server.LatencyFrames = 10;
        Tap(GetVisiblePart(mergeScreen.buttonMerge), wait: 0);
        Tap(GetVisiblePart(mergeScreen.buttonMerge), wait: 2.5f); // ignored while the first merge is being saved
        Server.LatencyFrames = 0;
        // Single throws unless exactly one weapon is left, so this also checks that the three axes
        // are gone and that the double tap produced one result.
        var mergedItem = Player.Equipment.Inventory.Single(static piece => piece.EquipType == EEquipType.weapon);
        // Three pieces with key 80023 give one with key 80024, and it takes level 4 from the best
        // ingredient.
        Assert.Equal((Axe + 1, 4), (mergedItem.Key, mergedItem.Level));
        GetOpenView<Canvas_EquipMergeSuccess>().OnClick_Close();
        HeadlessHost.RunFor(1);
        Assert.Contains(GetOpenView<Canvas_ItemResult>().slotController.rewardSlots_currency.Items, static slot => slot.Item.key == Gold);
        // The level 4 upgrades live on in the result, so the extra gold comes from the axe that
        // had reached level 3.
        Assert.True(GetBalance(Gold) > gold);
        Assert.Null(GetOpenView<Canvas_EquipMerge>().GetMergeTargetItemOrNull());

        // Finds the row anew at each call, matching by the equipment object and not by the key,
        // which the three axes share.
        EquipMerge_InvSlot FindRow(EquipmentCache piece) => mergeScreen.invSlots.Items.Find(row => row.Accessory == piece.Equipment)!;
    }

    [Fact]
    public void Merging_and_sorting_also_update_the_gear_screen()
    {
        EquipmentCache[] axes = [AddGear(Axe, 4), AddGear(Axe), AddGear(Axe)];
        // Equips the axe that is selected last in the merge below, so the merged piece can end up
        // in the equipment slot only if the merge carries the equipped state over from an
        // ingredient.
        Finish(axes[2].SendRequest_EquipItem());
        SelectTab(Canvas_Bottom.EBottomTab.Gear);
        var mergeScreen = OpenView<Canvas_EquipMerge>();
        foreach (var axe in axes)
            mergeScreen.OnClick_MergeInvSlot(mergeScreen.invSlots.Items.Find(row => row.Accessory == axe.Equipment)!);
        Tap(GetVisiblePart(mergeScreen.buttonMerge), 2.5f);
        GetOpenView<Canvas_EquipMergeSuccess>().OnClick_Close();
        HeadlessHost.RunFor(1);
        // Sorting is changed on the merge screen alone; the gear screen must show the same sort
        // label once the windows above it are cleared.
        mergeScreen.OnClick_Sort();
        UiManager.Clear();
        HeadlessHost.RunFor(0.5f);
        Assert.Equal(mergeScreen.textSort.Value, Gear.textSort.Value);
        var equippedItem = Gear.equipSlots[0].Accessory!; // the result is equipped, although the equipped axe was selected last
        Assert.Equal((Axe + 1, 4), (equippedItem.Key, equippedItem.Level));
    }

    [Fact]
    public void A_legendary_item_is_reinforced_with_any_item_of_its_type_and_resetting_it_refunds_copies()
    {
        Player.Equipment.RemoveCaches([.. Player.Equipment.Inventory]);
        // Takes two different legendary armor rows, so the ingredient shares the type and rank of
        // the target but not its key.
        var rows = Table.Equip.Values.Where(static row => row is { equip_type: EEquipType.armor, Rank: ERank.Legend }).Take(2).ToList();
        var (target, ingredient) = (AddGear(rows[0].key_number, 5, 1), AddGear(rows[1].key_number, 1, 1));
        SelectTab(Canvas_Bottom.EBottomTab.Gear);
        Tap(Gear.mergeButton);
        var mergeScreen = GetOpenView<Canvas_EquipMerge>();
        // The target has to be tapped first, since the first selected piece is the one that
        // survives with its key and level.
        foreach (var piece in (EquipmentCache[])[target, ingredient])
            Tap(mergeScreen.invSlots.Items.Find(row => row.Accessory == piece.Equipment)!);
        Tap(GetVisiblePart(mergeScreen.buttonMerge), 2.5f);
        var reinforcedItem = Assert.Single(Player.Equipment.Inventory);
        // Both pieces start at reinforcement 1. The survivor goes from 1 to 2 and keeps its level
        // 5.
        Assert.Equal((target.Key, 5, 2), (reinforcedItem.Key, reinforcedItem.Level, reinforcedItem.Reinforce));

        UiManager.Clear();
        HeadlessHost.RunFor(0.5f);
        Tap(Gear.invSlots[0]);
        Tap(GetOpenView<Canvas_EquipDescription>().button_LevelDown);
        var resetScreen = GetOpenView<Canvas_EquipLevelDown>();
        // Switches the reset window from levels to reinforcement; the button tapped next belongs
        // to that part.
        Tap(GetVisiblePart(resetScreen.btn_tap_enchantDown));
        Tap(resetScreen.btnEnchantDown);
        // One reset takes both the reinforcement and the level down. The inventory grows from one
        // piece to four: the item itself and three refunded copies.
        Assert.Equal((0, 1, 4), (reinforcedItem.Reinforce, reinforcedItem.Level, Player.Equipment.Inventory.Count));
    }

    [Fact]
    public void Reinforcing_can_be_undone_at_level_1_too()
    {
        Player.Equipment.RemoveCaches([.. Player.Equipment.Inventory]);
        // The level is left at its default of 1, so there are no upgrades to take back and
        // reinforcement is the one thing that can be reset.
        var piece = AddGear(Table.Equip.Values.First(static row => row.Rank == ERank.Epic).key_number, reinforce: 1);
        SelectTab(Canvas_Bottom.EBottomTab.Gear);
        Tap(Gear.invSlots[0]);
        Tap(GetOpenView<Canvas_EquipDescription>().button_LevelDown);
        // The reinforcement button is tapped without switching to its tab first, so the window
        // must already show it when the piece has no levels to reset. The piece and one refunded
        // copy make two.
        Tap(GetOpenView<Canvas_EquipLevelDown>().btnEnchantDown);
        Assert.Equal((0, 2), (piece.Reinforce, Player.Equipment.Inventory.Count));
    }

    [Fact]
    public void The_unlock_price_of_a_hero_shows_where_to_get_the_tokens()
    {
        SelectTab(Canvas_Bottom.EBottomTab.Gear);
        Tap(Gear.btn_characterMain);
        var heroScreen = GetOpenView<Canvas_CharacterMain>();
        // Needs a hero that is still locked, because the price is tapped on that hero's page.
        var lockedSlot = heroScreen.characterSlots.Items.Find(static slot => slot.CharacterCache is { Unlocked: false })!;
        Tap(lockedSlot);
        Tap(heroScreen.obj_unlockCost.Get<ButtonBase>()!);
        // If no tooltip was opened, the null-conditional access yields null and the comparison
        // fails instead of throwing.
        Assert.Equal(Table.Currency[lockedSlot.CharacterCache!.Info.piece_currency].Desc_Localized, UiManager.SceneRoot.popup.GetInChildren<ItemToolTip>()?.text_desc.Value);
    }

    [Fact]
    public void Heroes_can_be_switched_and_gain_one_level_per_tap()
    {
        var (first, second) = (Player.Character.CharacterCaches[0], Player.Character.CharacterCaches[1]);
        AddCurrency(Gold, 100_000);
        // This currency is the one the top bar switches to while the hero screen is open.
        AddCurrency(100044, 1000);
        SelectTab(Canvas_Bottom.EBottomTab.Gear);
        Tap(Gear.btn_characterMain);
        var heroScreen = GetOpenView<Canvas_CharacterMain>();
        Assert.Equal(100044, UiManager.Get<Canvas_Top>().currency1.TargetCurrencyKey);
        Tap(heroScreen.characterSlots.Items.Find(slot => slot.CharacterCache == second)!);
        Tap(GetVisiblePart(heroScreen.btn_selectMain));
        Assert.Equal((ECharacterPlayState.Sub, ECharacterPlayState.Main), (first.currentPlayState_normal, second.currentPlayState_normal));

        Tap(GetVisiblePart(heroScreen.btn_enhance));
        Server.LatencyFrames = 10;
        // The second tap comes while the first request is still waiting for its answer. Level 2
        // afterwards shows that the pair of taps raised the hero once.
        Tap(GetVisiblePart(heroScreen.btn_levelUp), wait: 0);
        Tap(GetVisiblePart(heroScreen.btn_levelUp), wait: 1);
        Server.LatencyFrames = 0;
        Assert.Equal((2, "2", "+1"), (second.Level, heroScreen.text_lvl.Value, heroScreen.text_lvl_plus.Value));
        Tap(heroScreen.btn_back);
        Assert.True(heroScreen.IsActive); // the first tap returns to the hero list
        Tap(heroScreen.btn_back);
        Assert.False(heroScreen.IsActive);
        // Leaving the hero screen must hand the first currency display in the top bar back to
        // energy.
        Assert.Equal(Energy, UiManager.Get<Canvas_Top>().currency1.TargetCurrencyKey);
    }

    [Fact]
    public void Rank_bonuses_count_in_the_stats_on_the_hero_screen()
    {
        SelectTab(Canvas_Bottom.EBottomTab.Gear);
        Tap(Gear.btn_characterMain);
        var heroScreen = GetOpenView<Canvas_CharacterMain>();
        var before = heroScreen.text_dmg.Value;
        Finish(Player.Character.CharacterCaches[0].SendRequest_SetRankForce(2));
        // The rank is set through a request and not through the screen's own buttons, so the
        // screen is refreshed by hand before its damage label is read.
        heroScreen.Refresh();
        HeadlessHost.RunFor(1);
        Assert.NotEqual(before, heroScreen.text_dmg.Value);
    }
}
