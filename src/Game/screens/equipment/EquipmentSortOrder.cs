namespace HVT;

/// <summary>The sort order of equipment, shared by the inventory and the merge screen.</summary>
internal static class EquipmentSortOrder
{
    public static string Name => LocalizationManager.GetLocalizedString(Player.Equipment.SortType switch
    {
        EAccSortType.Level => "outgame_equip_sort_level",
        EAccSortType.Type => "outgame_equip_sort_type",
        _ => "outgame_equip_sort_rank",
    });

    public static void SelectNext() => Player.Equipment.SetSortType((EAccSortType)(((int)Player.Equipment.SortType + 1) % 3));
}
