using System.Numerics;

namespace HVT;

/// <summary>
/// The methods that a battle calls on its UI. Headless battles, e.g. in tests and simulations, have no UI. Everything
/// else is reported to the UI by a <see cref="UiEvent"/> or by events of the battle's objects.
/// </summary>
public interface IBattleUi
{
    /// <summary>Called once, after the battle has been created and started.</summary>
    void Initialize();

    /// <summary>Announces a boss. Returns the duration of the banner in real seconds.</summary>
    float AnnounceBoss(int monsterKey);

    /// <summary>Assigns the boss health bar to the next boss of a raid, or to the same boss after it has revived.</summary>
    void ShowBossHp(Damageable boss);

    /// <summary>Sets the target of the arrow at the edge of the screen: the next boss room, or one of the last monsters.</summary>
    void SetGuideArrowTarget(Vector2 position);

    /// <param name="spread">Radius around the position in which the number may appear.</param>
    /// <param name="scale">0.6 to 1: weak hits get smaller numbers.</param>
    void ShowDamage(Vector2 position, int damage, bool critical, float spread, float scale);

    /// <summary>Shows or hides the hero's health bar and updates its values.</summary>
    void SetHealthBarVisible(PC hero, bool visible);

    /// <summary>Turns the pulsing red screen border on or off, which warns of low health.</summary>
    void SetLowHealthWarningVisible(bool visible);

    /// <summary>Plays the animation of a hero switch.</summary>
    void ShowHeroSwitch(int fromCharacter, int toCharacter);

    /// <summary>Lets the guide character say a localized text.</summary>
    void ShowGuideMessage(string textKey, float seconds);

    /// <summary>Shows or hides the HUD. It is hidden while the final boss dies.</summary>
    void SetHudVisible(bool visible);

    /// <summary>Closes all windows and shows the result screen.</summary>
    Task ShowResult(StageEndDTO end);

    /// <summary>Tells the player that the result could not be saved, and returns to the title.</summary>
    void ShowSaveError();
}
