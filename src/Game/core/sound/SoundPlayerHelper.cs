namespace Bramwick.Sounds;

/// <summary>
/// Queue for the sounds of <see cref="SoundPlayer"/> components that were just enabled. They play in the next update,
/// unless the component is disabled before that.
/// </summary>
public sealed class SoundPlayerHelper : Component
{
    private static readonly List<SoundPlayer> s_soundPlayers = [];
    private static SoundPlayerHelper? s_instance;

    public static void EnqueueSound(SoundPlayer player)
    {
        CreateInstance();
        s_soundPlayers.Add(player);
    }

    public static void RemoveSound(SoundPlayer player) => s_soundPlayers.Remove(player);

    public static void CreateInstance()
    {
        if (s_instance.IsAlive())
            return;
        s_soundPlayers.Clear();
        s_instance = new SceneObject("[SoundPlayer Helper]").Add<SoundPlayerHelper>();
        Scenes.Persist(s_instance.Object);
    }

    protected override void OnUpdate()
    {
        // Only play the sounds that are queued now: playing a sound can enable objects that queue further sounds.
        // Remove each player before playing, so that an exception doesn't repeat its sound.
        for (var left = s_soundPlayers.Count; left > 0 && s_soundPlayers.Count > 0; left--)
        {
            var player = s_soundPlayers[0];
            s_soundPlayers.RemoveAt(0);
            if (player.IsAlive())
                player.Play();
        }
    }
}
