namespace Bramwick.Sounds;

/// <summary>
/// Lets sounds of objects wait for the next frame. A pool switches fresh copies on and off at once; those stay silent.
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
        if (s_instance.Alive())
            return;
        s_soundPlayers.Clear();
        s_instance = new SceneObject("[SoundPlayer Helper]").Add<SoundPlayerHelper>();
        Scenes.Persist(s_instance.Object);
    }

    protected override void OnUpdate()
    {
        // A sound may switch on an object with another, which waits for the next frame; and one that fails must not come again.
        for (var left = s_soundPlayers.Count; left > 0 && s_soundPlayers.Count > 0; left--)
        {
            var player = s_soundPlayers[0];
            s_soundPlayers.RemoveAt(0);
            if (player.Alive())
                player.Play();
        }
    }
}
