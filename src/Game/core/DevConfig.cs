using Newtonsoft.Json;

namespace Bramwick.Core;

/// <summary>
/// Developer settings, read from a file that is created with the defaults if it is missing. Currently unused.
/// </summary>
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
