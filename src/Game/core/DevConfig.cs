using Newtonsoft.Json;

namespace Bramwick.Core;

/// <summary>Switches for developers, in a file that is made with the defaults when there is none. Nobody uses it yet.</summary>
public sealed class DevConfig : IDataStore
{
    public const string CONFIG_FILE_NAME = "defaultConfig.txt";

    public static DevConfig? Instance;

    public bool isPlayerInvincible;
    public bool ignorePlayerDead;
    public bool ignoreMonsterDead;
    public bool ignorePlayerLevelUp;
    public bool showPlayerDamage;
    public bool DbClearOnCriticalError;

    public static void Load()
    {
        var saver = new JsonSaver<DevConfig>(CONFIG_FILE_NAME);
        if (!saver.Load(out Instance))
        {
            Instance = new DevConfig();
            saver.format = Formatting.Indented;
            saver.Save(Instance);
        }
    }

    public void PreSave() { }

    public void PostLoad() { }
}
