namespace HVT;

/// <summary>Sounds of the title, the lobby and all windows, by their keys in the sound table.</summary>
[KeyOf<SoundInfo>]
internal enum UiSound
{
    TitleMusic = 420001,
    LobbyMusic = 420002,
    CampMusic = 420003,
    GoodsFly = 422003,
    Equip = 422004,
    Unequip = 422005,
    Reveal = 422008,
    CrateOpens = 422009,
    StepBack = 422011,
    WindowOpens = 422013,
    WindowCloses = 422014,
    Toast = 422015,
    Refusal = 422016,
    Purchase = 422017,
    LevelUp = BattleSound.LevelUp,
    Coin = 422027,
    Gem = 422028,

    // What lies in a crate, by rank.
    NormalFind = 422030,
    GoodFind = 422031,
    RareFind = 422032,
    EpicFind = 422033,
    LegendFind = 422034,
}

internal static class UiSounds
{
    /// <summary>So many were asked for until now.</summary>
    public static int Count { get; private set; }

    /// <summary>Windows that tell why the game can't start come before the tables, and in silence.</summary>
    public static void Play(this UiSound sound)
    {
        Count++;
        if (Table.Sound.ContainsKey((int)sound))
            SoundController.Instance.PlaySoundByKey((int)sound);
    }
}
