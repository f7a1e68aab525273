using System.Numerics;

namespace HVT;

/// <summary>
/// What a battle asks of its screens. A battle without any is complete: tests, benchmarks and the automatic player
/// run it blind. Everything else the screens learn from <see cref="UiEvent"/> and the run's own events.
/// </summary>
public interface IBattleScreens
{
    /// <summary>Once, right after the run has been built and started.</summary>
    void Initialize();

    /// <summary>Announces a boss; returns how many real seconds the banner takes.</summary>
    float WarnOfBoss(int monsterKey);

    /// <summary>The bar of a boss that took another one's place without a break in the fight.</summary>
    void ShowBossHp(Damageable boss);

    /// <summary>Where the arrow at the edge of the screen points: the next boss room, or the last creatures.</summary>
    void PointTo(Vector2 place);

    /// <summary>A number that pops up where something was hit.</summary>
    /// <param name="spread">Radius in which it may appear.</param>
    /// <param name="scale">0.6 to 1 by the hit's share of the hero's best.</param>
    void ShowDamage(Vector2 place, int damage, bool critical, float spread, float scale);

    /// <summary>The bar over the hero. Called again for the same hero it only shows the new values.</summary>
    void ShowHealthBar(PC hero, bool visible);

    /// <summary>The pulsing edge of a hero in danger.</summary>
    void ShowLowHealth(bool low);

    /// <summary>Two heroes trade places.</summary>
    void ShowSwitch(int fromCharacter, int toCharacter);

    /// <summary>The guide character says a text of the string tables.</summary>
    void Say(string textKey, float seconds);

    /// <summary>Clears the view for the final boss's fall, and brings the battle's own display back.</summary>
    void ShowHud(bool visible);

    /// <summary>Closes everything and shows how the run ended.</summary>
    Task ShowEnd(StageEndDTO end);

    /// <summary>The end of the run could not be stored; leads back out of the battle.</summary>
    void ShowEndFailure();
}
