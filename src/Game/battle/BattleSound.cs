namespace HVT;

/// <summary>Sounds that no row names, by their keys in the sound table.</summary>
internal enum BattleSound
{
    BossMusic = 420004,
    LevelUp = 422021,
    BossRoar = 422042,
    HeroHurt = 422043,
    HeroDown = 422044,
    Revive = 422045,
    Switch = 422046,
}

internal static class BattleSounds
{
    public static void Play(this BattleSound sound) => SoundController.Instance.PlaySoundByKey((int)sound);
}
