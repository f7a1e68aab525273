namespace HVT;

// Debug buttons for changing the weapon. The regular template doesn't contain them, and release builds don't connect them.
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

    /// <summary>Replaces the equipped weapon with one of the same rank from another equipment group.</summary>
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
