using Emberwatch.Engine;

namespace Emberwatch.Game.Tests;

public sealed class SlotTests : UiTestBase
{
    private const int Gold = 100001, Gem = 100002;

    private readonly int _sword;

    public SlotTests()
    {
        HeadlessHost.Finish(Table.LoadAsync());
        _sword = Table.Equip.Values.First(static it => it is { equip_rank: (int)ERank.Epic, equip_type: EEquipType.weapon }).key_number;
    }

    public override void Dispose()
    {
        UiServices.DoCurrencyAnim = static (_, _) => { };
        base.Dispose();
        Table.LoadPlain(static _ => null);
    }

    private static ItemSlot_AccessorySlotBase Slot() => Template.Create("Kit/GearSlot", UiManager.SceneRoot.safeArea).Get<ItemSlot_AccessorySlotBase>()!;

    [Fact]
    public void A_slot_shows_what_its_item_has()
    {
        var slot = Slot();
        slot.Setup(new ItemData(_sword, 1, EItemType.Equip));
        Assert.Equal(("LV.1", true, false), (slot.text_level.Value, slot.text_level.Object.Active, slot.text_amount.Object.Active));
        Assert.Equal((false, true), (slot.obj_normal!.Active, slot.obj_epic!.Active));
        Assert.Same(slot.spr_type_weapon, slot.img_type!.Sprite);
        Assert.True(slot.img_type.Object.Active);

        slot.Setup(new ItemData(Gem, 15750));
        Assert.Equal(("x15.7K", false, true), (slot.text_amount.Value, slot.text_level.Object.Active, slot.text_amount.Object.Active));
        Assert.False(slot.img_type.Object.Active);

        slot.Setup(new EquipmentItem(_sword, 12, 2));
        Assert.Equal(("LV.12", "2"), (slot.text_level.Value, slot.text_reinforce!.Value));
        Assert.Equal((true, false), (slot.obj_reinforce_epic!.Active, slot.obj_reinforce_legend!.Active));
        slot.SetReinforce(ERank.Epic, 0);
        slot.SetRarity(6);
        Assert.False(slot.obj_reinforce!.Active || slot.obj_epic.Active || slot.obj_legend!.Active);
    }

    [Fact]
    public void A_list_gives_up_its_first_slots_and_takes_them_back_last()
    {
        var parent = new SceneObject("list", UiManager.SceneRoot.safeArea);
        var template = Template.Create("Kit/GearSlot", parent);
        new SceneObject("example", parent);
        var slots = new SizeSetter<ItemSlotBase>(parent.Add(new SizeSetter { template = template }));
        slots.DestroyAllChildren();
        Assert.Equal([template], parent.Children);
        Assert.False(template.Active);

        slots.SetSize(3);
        var (a, b, c) = (slots[0], slots[1], slots[2]);
        slots.SetSize(1);
        Assert.Equal([c], slots.Items);
        Assert.False(a.Object.Active);
        slots.SetSize(3);
        Assert.Equal([c, a, b], slots.Items);
        Assert.Same(b.Object, parent.Children[^1]);
    }

    [Fact]
    public void Rewards_appear_one_after_another_and_fly_to_their_counters_when_the_window_closes()
    {
        var flown = new List<int>();
        UiServices.DoCurrencyAnim = (key, _) => flown.Add(key);
        var view = UiManager.Add<Canvas_ItemResult>();
        view.SetTitleText(Canvas_ItemResult.ETitleText.Reward);
        view.Setup([new ItemData(Gold, 100)]); // still appearing when more comes
        view.Setup([new ItemData(Gold, 100), new ItemData(_sword, 1, EItemType.Equip), new ItemData(Gem, 5)]);
        Assert.Equal("For you", view.text_title.Value);

        var slots = view.slotController;
        Assert.Equal([_sword], slots.rewardSlots_equipment.Items.Select(static it => it.Item.key));
        Assert.Equal([Gold, Gem], slots.rewardSlots_currency.Items.Select(static it => it.Item.key));
        Assert.Equal(1, Shown());
        HeadlessHost.Run(0.17f);
        Assert.Empty(Logged);
        Assert.Equal(2, Shown());
        HeadlessHost.Run(0.17f);
        Assert.Equal(3, Shown());
        Assert.False(slots.layoutGroup!.Enabled);
        var places = slots.rewardSlots_equipment.Items.Concat(slots.rewardSlots_currency.Items).Select(static it => it.Object.Position).ToList();
        HeadlessHost.Run(0.2f);
        Assert.True(slots.layoutGroup.Enabled);
        Assert.Equal(3, places.Distinct().Count());

        UiManager.Pop(view, true);
        Assert.Equal([Gold, Gem], flown);
        Assert.Empty(Logged);

        int Shown() => slots.rewardSlots_equipment.Items.Concat(slots.rewardSlots_currency.Items).Count(static it => it.Object.Active);
    }
}
