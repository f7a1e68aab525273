using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Equipping, upgrading, resetting and merging gear in the UI.</summary>
public sealed class GearTests : InLobby
{
    private const int Axe = 80023; // a rare weapon; 80024 is the same at the next rank

    private static Canvas_EquipMain Gear => Open<Canvas_EquipMain>();

    [Fact]
    public void A_piece_is_put_on_raised_and_reset()
    {
        var axe = Carry(Axe);
        Give(Gold, 1_000_000);
        Give(100004, 500);
        GoTo(Canvas_Bottom.EBottomTab.Gear);
        var before = Gear.textDamage.Value;
        Tap(Gear.invSlots.Items.Find(row => row.Equipment == axe.Equipment)!);
        Tap(Open<Canvas_EquipDescription>().button_equip);
        Assert.Same(axe, Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon));
        Assert.False(UiManager.Get<Canvas_EquipDescription>().IsActive);
        HeadlessHost.Run(0.5f);
        Assert.NotEqual(before, Gear.textDamage.Value);

        Tap(Gear.equipSlots[0]);
        var desc = Open<Canvas_EquipDescription>();
        var gold = Held(Gold);
        Tap(FaceOf(desc.button_levelUp));
        Tap(FaceOf(desc.button_levelUpAll));
        Assert.True(axe.Level > 2);
        Assert.StartsWith($"{axe.Level}/", desc.desc.text_level.Value);
        Tap(desc.button_LevelDown);
        Tap(Open<Canvas_EquipLevelDown>().btnLevelDown);
        Assert.Equal((1, gold), (axe.Level, Held(Gold)));
        Assert.Equal("1", Open<Canvas_ItemResult>().slotController.rewardSlots_equipment[0].Object.Get<ItemSlot_AccessorySlotBase>()!.text_level.Value[3..]);
        Assert.StartsWith("1/", desc.desc.text_level.Value);
    }

    [Fact]
    public void Three_alike_become_a_better_one_and_give_back_what_was_spent_on_them()
    {
        Player.Equipment.RemoveCaches([.. Player.Equipment.Inventory]);
        EquipmentCache[] axes = [Carry(Axe, 4), Carry(Axe, 3), Carry(Axe)];
        var other = Carry(81012);
        GoTo(Canvas_Bottom.EBottomTab.Gear);
        Tap(Gear.mergeButton);
        var fire = Open<Canvas_EquipMerge>();
        Assert.Equal(axes.Select(static axe => axe.Equipment), fire.invSlots.Items.Where(static row => row.objectAlert.Active).Select(static row => row.Accessory!));
        Tap(FaceOf(fire.buttonMerge));
        Tap(Row(axes[0]));
        // Other types of gear are hidden.
        Assert.DoesNotContain(fire.invSlots.Items, row => row.Accessory == other.Equipment && row.Object.Active);
        Tap(Row(axes[1]));
        Tap(Row(axes[1]));
        // A deselected piece isn't dimmed anymore.
        Assert.All(Row(axes[1]).objectBlock, static cover => Assert.Equal(0, cover.Alpha));
        Tap(Row(axes[1]));
        Tap(Row(axes[2]));
        Assert.True(fire.IsTargetSlotFull() && fire.buttonMerge.Enable);
        Tap(fire.mergeTargetSlots[1]);
        Assert.Equal((false, true), (fire.buttonMerge.Enable, Row(axes[1]).IsEnable));
        Tap(Row(axes[1]));
        var gold = Held(Gold);
        Server.Delay = 10;
        Tap(FaceOf(fire.buttonMerge), wait: 0);
        Tap(FaceOf(fire.buttonMerge), wait: 2.5f); // ignored while the first merge is being saved
        Server.Delay = 0;
        var made = Player.Equipment.Inventory.Single(static piece => piece.EquipType == EEquipType.weapon);
        Assert.Equal((Axe + 1, 4), (made.Key, made.Level));
        Open<Canvas_EquipMergeSuccess>().OnClick_Close();
        HeadlessHost.Run(1);
        Assert.Contains(Open<Canvas_ItemResult>().slotController.rewardSlots_currency.Items, static slot => slot.Item.key == Gold);
        Assert.True(Held(Gold) > gold);
        Assert.Null(Open<Canvas_EquipMerge>().GetMergeTargetItemOrNull());

        EquipMerge_InvSlot Row(EquipmentCache piece) => fire.invSlots.Items.Find(row => row.Accessory == piece.Equipment)!;
    }

    [Fact]
    public void What_was_done_at_the_fire_shows_on_the_hero_and_in_the_bag()
    {
        EquipmentCache[] axes = [Carry(Axe, 4), Carry(Axe), Carry(Axe)];
        Finish(axes[2].SendRequest_EquipItem());
        GoTo(Canvas_Bottom.EBottomTab.Gear);
        var fire = GoInto<Canvas_EquipMerge>();
        foreach (var axe in axes)
            fire.OnClick_MergeInvSlot(fire.invSlots.Items.Find(row => row.Accessory == axe.Equipment)!);
        Tap(FaceOf(fire.buttonMerge), 2.5f);
        Open<Canvas_EquipMergeSuccess>().OnClick_Close();
        HeadlessHost.Run(1);
        fire.OnClick_Sort();
        UiManager.Clear();
        HeadlessHost.Run(0.5f);
        Assert.Equal(fire.textSort.Value, Gear.textSort.Value);
        var worn = Gear.equipSlots[0].Accessory!; // the result is equipped, although the equipped axe was selected last
        Assert.Equal((Axe + 1, 4), (worn.Key, worn.Level));
    }

    [Fact]
    public void A_great_piece_grows_stronger_with_any_of_its_type_and_undoing_that_gives_copies_back()
    {
        Player.Equipment.RemoveCaches([.. Player.Equipment.Inventory]);
        var rows = Table.Equip.Values.Where(static row => row is { equip_type: EEquipType.armor, Rank: ERank.Legend }).Take(2).ToList();
        var (kept, burned) = (Carry(rows[0].key_number, 5, 1), Carry(rows[1].key_number, 1, 1));
        GoTo(Canvas_Bottom.EBottomTab.Gear);
        Tap(Gear.mergeButton);
        var fire = Open<Canvas_EquipMerge>();
        foreach (var piece in (EquipmentCache[])[kept, burned])
            Tap(fire.invSlots.Items.Find(row => row.Accessory == piece.Equipment)!);
        Tap(FaceOf(fire.buttonMerge), 2.5f);
        var made = Assert.Single(Player.Equipment.Inventory);
        Assert.Equal((kept.Key, 5, 2), (made.Key, made.Level, made.Reinforce));

        UiManager.Clear();
        HeadlessHost.Run(0.5f);
        Tap(Gear.invSlots[0]);
        Tap(Open<Canvas_EquipDescription>().button_LevelDown);
        var reset = Open<Canvas_EquipLevelDown>();
        Tap(FaceOf(reset.btn_tap_enchantDown));
        Tap(reset.btnEnchantDown);
        Assert.Equal((0, 1, 4), (made.Reinforce, made.Level, Player.Equipment.Inventory.Count));
    }

    [Fact]
    public void Reinforcing_can_be_undone_at_level_1_too()
    {
        Player.Equipment.RemoveCaches([.. Player.Equipment.Inventory]);
        var piece = Carry(Table.Equip.Values.First(static row => row.Rank == ERank.Epic).key_number, reinforce: 1);
        GoTo(Canvas_Bottom.EBottomTab.Gear);
        Tap(Gear.invSlots[0]);
        Tap(Open<Canvas_EquipDescription>().button_LevelDown);
        Tap(Open<Canvas_EquipLevelDown>().btnEnchantDown);
        Assert.Equal((0, 2), (piece.Reinforce, Player.Equipment.Inventory.Count));
    }

    [Fact]
    public void A_locked_hero_tells_where_his_tokens_lie()
    {
        GoTo(Canvas_Bottom.EBottomTab.Gear);
        Tap(Gear.btn_characterMain);
        var heroes = Open<Canvas_CharacterMain>();
        var locked = heroes.characterSlots.Items.Find(static slot => slot.CharacterCache is { Unlocked: false })!;
        Tap(locked);
        Tap(heroes.obj_unlockCost.Get<ButtonBase>()!);
        Assert.Equal(Table.Currency[locked.CharacterCache!.Info.piece_currency].Desc_Localized, UiManager.SceneRoot.popup.GetInChildren<ItemToolTip>()?.text_desc.Value);
    }

    [Fact]
    public void Heroes_trade_places_and_grow_one_level_a_tap()
    {
        var (first, second) = (Player.Character.CharacterCaches[0], Player.Character.CharacterCaches[1]);
        Give(Gold, 100_000);
        Give(100044, 1000);
        GoTo(Canvas_Bottom.EBottomTab.Gear);
        Tap(Gear.btn_characterMain);
        var heroes = Open<Canvas_CharacterMain>();
        Assert.Equal(100044, UiManager.Get<Canvas_Top>().currency1.TargetCurrencyKey);
        Tap(heroes.characterSlots.Items.Find(slot => slot.CharacterCache == second)!);
        Tap(FaceOf(heroes.btn_selectMain));
        Assert.Equal((ECharacterPlayState.Sub, ECharacterPlayState.Main), (first.currentPlayState_normal, second.currentPlayState_normal));

        Tap(FaceOf(heroes.btn_enhance));
        Server.Delay = 10;
        Tap(FaceOf(heroes.btn_levelUp), wait: 0);
        Tap(FaceOf(heroes.btn_levelUp), wait: 1);
        Server.Delay = 0;
        Assert.Equal((2, "2", "+1"), (second.Level, heroes.text_lvl.Value, heroes.text_lvl_plus.Value));
        Tap(heroes.btn_back);
        Assert.True(heroes.IsActive); // returns to the hero list first
        Tap(heroes.btn_back);
        Assert.False(heroes.IsActive);
        Assert.Equal(Energy, UiManager.Get<Canvas_Top>().currency1.TargetCurrencyKey);
    }

    [Fact]
    public void What_a_rank_has_taught_a_hero_counts_on_his_page()
    {
        GoTo(Canvas_Bottom.EBottomTab.Gear);
        Tap(Gear.btn_characterMain);
        var heroes = Open<Canvas_CharacterMain>();
        var before = heroes.text_dmg.Value;
        Finish(Player.Character.CharacterCaches[0].SendRequest_SetRankForce(2));
        heroes.Refresh();
        HeadlessHost.Run(1);
        Assert.NotEqual(before, heroes.text_dmg.Value);
    }
}
