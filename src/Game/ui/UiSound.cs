namespace HVT;

/// <summary>Sounds of the title, the lobby and all windows, as keys of the sound table.</summary>
[KeyOf<SoundInfo>]
internal enum UiSound
{
    TitleMusic = 420001,
    LobbyMusic = 420002,
    CampMusic = 420003,
    RewardFlight = 422003,
    Equip = 422004,
    Unequip = 422005,
    Reveal = 422008,
    BoxOpen = 422009,
    BackKey = 422011,
    WindowOpen = 422013,
    WindowClose = 422014,
    Toast = 422015,
    Error = 422016,
    Purchase = 422017,
    LevelUp = BattleSound.LevelUp,
    Coin = 422027,
    Gem = 422028,

    // Sounds for revealing a loot box item, one for each rank.
    RevealNormal = 422030,
    RevealGood = 422031,
    RevealRare = 422032,
    RevealEpic = 422033,
    RevealLegend = 422034,
}

internal static class UiSounds
{
    /// <summary>
    /// Number of UI sounds requested since the start of the game. Compare it before and after an action to find out whether
    /// the action played a sound.
    /// </summary>
    public static int PlayCount { get; private set; }

    /// <summary>Plays the sound. Silent until the sound table is loaded, for example while a startup error is shown.</summary>
    public static void Play(this UiSound sound)
    {
        PlayCount++;
        if (Table.Sound.ContainsKey((int)sound))
            SoundController.Instance.PlaySoundByKey((int)sound);
    }
}
