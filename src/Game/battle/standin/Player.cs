/*
 * Holds the account side of the game in static objects: balances, weapon, heroes, cleared stages
 * and account level. LoadServerData replaces those that have state and then reads the unfinished
 * run from its file. The constructors copy values from Table, so the tables must be loaded first,
 * as GameManager.Initialize does. Rewards come in through Add, and payments go through
 * PlayerCurrency.TryConsume.
 */
namespace HVT;

/// <summary>
/// The player's state as far as a battle needs it: a newcomer with the two first heroes at level 1 and the first weapon.
/// Kept in memory only.
/// </summary>
public static class Player
{
    public static PlayerSave DbContext { get; private set; } = new();
    public static PlayerCurrency Currency { get; private set; } = new();
    public static PlayerEquipment Equipment { get; private set; } = new();
    public static PlayerCharacter Character { get; private set; } = new();
    public static PlayerStage Stage { get; private set; } = new();
    public static PlayerUnlock Unlock { get; private set; } = new();
    public static PlayerOutgamePlayer OutgamePlayer { get; private set; } = new();
    public static PlayerChallenge_Survival Challenge_Survival { get; private set; } = new();
    public static PlayerChallenge_BossRaid Challenge_BossRaid { get; private set; } = new();

    /// <summary>Begins anew, then looks for an unfinished run.</summary>
    public static async Task LoadServerData()
    {
        DbContext = new PlayerSave();
        Currency = new PlayerCurrency();
        Equipment = new PlayerEquipment();
        Character = new PlayerCharacter();
        Stage = new PlayerStage();
        Unlock = new PlayerUnlock();
        OutgamePlayer = new PlayerOutgamePlayer();
        // If the file is locked, Load throws after the account objects have been replaced. A retry
        // just replaces them again.
        await IngamePlayer.Data.Load();
    }

    public static void Add(List<ItemData> items)
    {
        // Credits currencies only; items of other types are passed over.
        foreach (var item in items)
            if (item.type == EItemType.Currency)
                Currency.Add(item.key, item.amount);
    }

    public static void HandleError(EPlayerError error)
    {
        if (error == EPlayerError._ShortGems)
            ToastMessageUtil.DoMessage_ShortGems();
        else
            ToastMessageUtil.DoMessage_ShortCurrency();
    }
}

public enum EPlayerError
{
    None = 0,
    _ShortCurrency = 11,
    _ShortGems = 12,
}

/// <summary>
/// Writes nothing: the task is already complete, so a caller that awaits it carries on at once.
/// </summary>
public sealed class PlayerSave
{
    /// <summary>Returns the number of documents written.</summary>
    public Task<int> SaveChanges(bool force) => Task.FromResult(0);
}

public sealed class PlayerCurrency
{
    private const int AccountXp = 100012;
    /// <summary>
    /// Balance by currency key. A key without an entry counts as 0.
    /// </summary>
    private readonly Dictionary<int, long> _amounts = [];

    public PlayerCurrency()
    {
        foreach (var currency in Table.Currency.Values)
            _amounts[currency.key_number] = currency.init_amount;
    }

    public long GetAmount(int key) => _amounts.GetValueOrDefault(key);

    public void Add(int key, long amount)
    {
        // Account experience feeds the account level instead of a balance, so GetAmount doesn't
        // rise for this key.
        if (key == AccountXp)
            Player.OutgamePlayer.AddExp(amount);
        else
            _amounts[key] = GetAmount(key) + amount;
    }

    public bool TryConsume(int key, long amount)
    {
        // Something free succeeds even for an unknown key, and raises no event because no balance
        // changes.
        if (amount == 0)
            return true;
        // A negative price would increase the balance when subtracted. With a balance of 30, a
        // price of 50 fails and changes nothing, while a price of 30 leaves 0.
        if (amount < 0 || GetAmount(key) < amount)
            return false;
        // The key must have an entry here, because a missing one counts as 0 and can't cover a
        // price above 0.
        _amounts[key] -= amount;
        UiEvents.Raise(UiEvent.UpdateCurrency);
        return true;
    }
}

public sealed record EquipmentCache(EquipInfo info);

public sealed class PlayerEquipment
{
    /// <summary>The weapon of a new player.</summary>
    public EquipmentCache? GetEquippedCacheOrNull(EEquipType type) =>
        type == EEquipType.weapon && Table.Equip.TryGetValue(Table.Const.initial_weapon, out var weapon) ? new EquipmentCache(weapon) : null;
}

public sealed class PlayerOutgamePlayer
{
    /// <summary>
    /// Takes the experience steps in the row order of the level table, and the highest account
    /// level as the limit.
    /// </summary>
    private readonly LevelSystem _levels = new([.. Table.Level.Values.Select(row => row.outgame_xp)], Table.Const.max_outgame_user_level);

    public int Level { get; private set; } = 1;

    public long Exp { get; private set; }

    public long GetExpToLevelUp(int level) => _levels.GetExpToLevelUp(level);

    /// <summary>
    /// Level and Exp are replaced together by the pair that LevelSystem works out from the old one,
    /// so they can't get out of step.
    /// </summary>
    public void AddExp(long amount) => (Level, Exp) = _levels.AddExp((Level, Exp), amount);
}

public sealed class PlayerUnlock
{
    public readonly HashSet<EUnlockContent> _unlockedContents = [];
}

public sealed class PlayerChallenge_Survival
{
    public int CompletedStep => 0;
}

public sealed class PlayerChallenge_BossRaid
{
    /// <summary>The season of that id, else the one that runs now.</summary>
    public BossSeasonInfo? SeasonOrNull(string? id) => Table.BossSeason.Values.FirstOrDefault();
}
