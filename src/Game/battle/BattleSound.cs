namespace HVT;

/// <summary>Sounds played by the battle code. The values are keys of the sound table.</summary>
[KeyOf<SoundInfo>]
internal enum BattleSound
{
    BossMusic = 420004,
    Victory = 420005,
    Defeat = 420006,
    BoomerangCatch = 421024,
    ChestOpen = 422009,
    LevelUp = 422021,
    SkillOffer = 422022,
    SkillChosen = 422023,
    SkillEvolution = 422024,
    CounterTick = 422026,
    WaveWarning = 422040,
    BossWarning = 422041,
    BossRoar = 422042,
    HeroHurt = 422043,
    HeroDeath = 422044,
    Revive = 422045,
    HeroSwitch = 422046,
    Combo = 422047,
    CriticalHit = 422048,
    MagneticField = 422049,
    Gate = 422051,
}

internal static class BattleSounds
{
    /// <summary>Preloads the music for bosses, victory and defeat, so that it starts without a delay.</summary>
    public static void PreloadMusic()
    {
        foreach (var music in (BattleSound[])[BattleSound.BossMusic, BattleSound.Victory, BattleSound.Defeat])
            SoundController.Instance.Preload((int)music);
    }

    /// <summary>Plays a sound, or nothing if the sound table lacks its key. Important sounds duck the music.</summary>
    public static void Play(this BattleSound sound)
    {
        if (!Table.Sound.ContainsKey((int)sound))
            return;
        SoundController.Instance.PlaySoundByKey((int)sound);
        Bramwick.Sounds.SoundManager.Instance.DuckMusic(sound switch
        {
            BattleSound.BossWarning or BattleSound.HeroDeath => 2,
            BattleSound.BossRoar or BattleSound.SkillEvolution or BattleSound.Revive => 1.2f,
            BattleSound.LevelUp or BattleSound.WaveWarning => 0.7f,
            _ => 0,
        });
    }
}
