namespace Bramwick.Sounds;

/// <summary>
/// Delays the sounds of newly enabled objects until the next frame. Copies that a pool enables and disables immediately
/// stay silent.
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
        // Only play sounds that were queued before this frame: playing one can enable objects that queue more. Remove
        // each player first, so that one that throws isn't played again.
        for (var left = s_soundPlayers.Count; left > 0 && s_soundPlayers.Count > 0; left--)
        {
            var player = s_soundPlayers[0];
            s_soundPlayers.RemoveAt(0);
            if (player.IsAlive())
                player.Play();
        }
    }
}
