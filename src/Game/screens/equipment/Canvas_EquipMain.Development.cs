namespace HVT;

// Tries other weapons out. The shipped layout has none of these buttons, and a release build doesn't wire them.
public sealed partial class Canvas_EquipMain
{
    public Button? btn1, btn2, btn3, btn4;

    [System.Diagnostics.Conditional("INCLUDE_DEBUG_CONSOLE")]
    private void WireWeaponSwap()
    {
        Wire(btn1, 1001);
        Wire(btn2, 1002);
        Wire(btn3, 1003);
        Wire(btn4, 1004);

        void Wire(Button? button, int family)
        {
            button?.ClearClicks();
            button?.AddClick(Once(() => TestEquipWeapon(family)));
        }
    }

    /// <summary>The worn weapon turns into the one of the same rank in another family.</summary>
    public async Task TestEquipWeapon(int equipGroup)
    {
        if (Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon) is not { } worn
            || Table.Equip.Values.FirstOrDefault(row => row.equip_group == equipGroup && row.Rank == worn.Rank) is not { } row)
            return;
        await worn.SendRequest_UnequipItem();
        Player.Equipment.RemoveCaches([worn]);
        var pieces = await Player.Equipment.SendRequest_AddItemsToInventory([new EquipmentData(row.key_number) { level = worn.Level, reinforce = worn.Reinforce }]);
        await pieces[0].SendRequest_EquipItem();
        Refresh_CharacterModel();
    }
}
