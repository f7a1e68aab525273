using Emberwatch.Engine;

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
        // A sound may switch on an object with another; that one waits for the next frame.
        var count = s_soundPlayers.Count;
        for (var i = 0; i < count && i < s_soundPlayers.Count; i++)
            if (s_soundPlayers[i].Alive())
                s_soundPlayers[i].Play();
        s_soundPlayers.RemoveRange(0, Math.Min(count, s_soundPlayers.Count));
    }
}
