using Emberwatch.Engine;

namespace HVT;

/// <summary>Somebody who has played for a while, so that pictures of screens have something to show. He lives in memory only.</summary>
internal static class SamplePlayer
{
    private static readonly (int Key, int Level, int Reinforce)[] s_worn = [(80003, 12, 0), (81012, 8, 0), (82012, 8, 0), (83024, 15, 1), (85001, 5, 0)];
    private static readonly (int Key, int Level)[] s_bag =
    [
        (81034, 1), (85023, 4), (80023, 1), (83032, 6), (84012, 1), (80031, 3), (81001, 1), (82031, 2), (83001, 1), (84031, 1),
    ];
    private static readonly (int Key, int Amount)[] s_purse = [(CurrencyKey.Gold, 48_200), (CurrencyKey.WeaponScroll, 14), (CurrencyKey.ArmorScroll, 9), (CurrencyKey.NeckletScroll, 3), (CurrencyKey.GloveScroll, 11), (CurrencyKey.ShoesScroll, 4)];

    public static void Enter()
    {
        ServerManager.Server = new MemoryServer { Gems = 1240 };
        HeadlessHost.Finish(GameManager.Instance.Initialize());
        Player.Equipment.RemoveCaches([.. Player.Equipment.EquippedItems, .. Player.Equipment.Inventory]);
        foreach (var (key, level, reinforce) in s_worn)
            Player.Equipment.CreateCache(new EquipmentData(key) { level = level, reinforce = reinforce }).EquipItem_Internal();
        foreach (var (key, level) in s_bag)
            Player.Equipment.CreateCache(new EquipmentData(key) { level = level });
        Player.Currency.Add([.. s_purse.Select(static it => new ItemData(it.Key, it.Amount))]);
    }
}
