namespace Bramwick.Core;

/// <summary>
/// The player's settings. These are fields because the wrappers are structs: a property would return a copy, and changes
/// to it would be lost.
/// </summary>
public static class GameSettings
{
    public static PlayerPrefsInt GameSpeed = new("setting_gameSpeed");
    public static PlayerPrefsBool BgmOnOff = new("setting_bgm", true);
    public static PlayerPrefsBool SfxOnOff = new("setting_sfx", true);
    public static PlayerPrefsBool Vibration = new("setting_vibration", true);
    public static PlayerPrefsBool Notification = new("setting_noti", true);
    public static PlayerPrefsBool NightPush = new("setting_nightPush");
    public static PlayerPrefsBool ShowDamage = new("setting_damageUi", true);
    public static PlayerPrefsBool JoystickDefaultOnOff = new("setting_joystick", true);

    public static void Reset()
    {
        GameSpeed.Reset();
        BgmOnOff.Reset();
        SfxOnOff.Reset();
        Vibration.Reset();
        Notification.Reset();
        NightPush.Reset();
        ShowDamage.Reset();
        JoystickDefaultOnOff.Reset();
    }
}
