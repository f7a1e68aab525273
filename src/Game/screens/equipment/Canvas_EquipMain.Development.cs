namespace HVT;

// Debug buttons for changing the weapon. The regular template doesn't contain them, and release builds don't connect them.
public sealed partial class Canvas_EquipMain
{
    public Button? btn1, btn2, btn3, btn4;

    [System.Diagnostics.Conditional("INCLUDE_DEBUG_CONSOLE")]
    private void ConnectDebugButtons()
    {
        Connect(btn1, 1001);
        Connect(btn2, 1002);
        Connect(btn3, 1003);
        Connect(btn4, 1004);

        void Connect(Button? button, int equipGroup)
        {
            button?.ClearClickHandlers();
            button?.AddClickHandler(IgnoreRepeatedClicks(() => TestEquipWeapon(equipGroup)));
        }
    }

    /// <summary>
    /// For debugging: replaces the equipped weapon with a weapon of the same rank from another equipment group.
    /// </summary>
    public async Task TestEquipWeapon(int equipGroup)
    {
        if (Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon) is not { } equipped
            || Table.Equip.Values.FirstOrDefault(row => row.equip_group == equipGroup && row.Rank == equipped.Rank) is not { } row)
            return;
        await equipped.SendRequest_UnequipItem();
        Player.Equipment.RemoveCaches([equipped]);
        var pieces = await Player.Equipment.SendRequest_AddItemsToInventory([new EquipmentData(row.key_number) { level = equipped.Level, reinforce = equipped.Reinforce }]);
        await pieces[0].SendRequest_EquipItem();
        Refresh_CharacterModel();
    }
}
