/*
 * Collects the log of a hit as text lines in one StringBuilder, in the order of the calls.
 * SetAttackSource and SetCharacters write the context, the Append methods add calculation steps,
 * and ToString returns the whole text. The Set methods append rather than replace, so Clear must
 * be called before the builder is used for another hit.
 */
using System.Text;

namespace HVT;

/// <summary>Records how the damage of a hit was calculated, for balancing.</summary>
public sealed class BattleLogBuilder
{
    private readonly StringBuilder sb = new();

    public void SetAttackSource(object? source)
    {
        // Adds nothing for null, for other kinds of sources, or for a skill without Info.
        if (source is Skill { Info: { } info } skill)
            sb.AppendLine($"사용 스킬: Lv.{skill.Level} {info.Name_Localized}({skill.Key})");
    }

    public void SetCharacters(Damageable? attacker, Damageable defencer)
    {
        sb.AppendLine($" <color=#00FF00>============= 공격 로그 // attacker: {GetLabel(attacker)} ============= </color>");
        sb.AppendLine($"공격자:{GetLabel(attacker)}, 방어자:{GetLabel(defencer)}, maxHp: {defencer.MaxHp}");
        if (attacker is CharacterBase { Status: var attackerStatus })
        {
            // A missing damage stat is logged as 0. The p2 format multiplies by 100, so 0.25
            // appears as 25 percent.
            var damage = attackerStatus.GetStatOrNull(EStat.Damage);
            sb.AppendLine($"공격자 스탯: flatDamage:{damage?.Flat ?? 0:N0}, incDamage:{damage?.PercentAdd ?? 0:p2}, critChance:{attackerStatus.GetValue(EStat.CritChance):p2}, critDamage:{attackerStatus.GetValue(EStat.CritDamage):p2}");
        }
        if (defencer is CharacterBase { Status: var defencerStatus })
            sb.AppendLine($"방어자 스탯: defence:{defencerStatus.GetValue(EStat.Defence):p2}, damageReduction:{defencerStatus.GetValue(EStat.DamageReduction):p2}");
    }

    /// <summary>
    /// Passes the name as the value, which gives "Damage Modifyed: X"; the other overload gives
    /// "Damage Modifyed: X: 5".
    /// </summary>
    public void AppendDamageModifiy(string name) => AppendLine("Damage Modifyed", name);

    public void AppendDamageModifiy(string name, string value) => AppendLine("Damage Modifyed: " + name, value);

    public void AppendLine(string name, string value) => sb.AppendLine($"{name}: {value}");

    public void AppendLine(string value) => sb.AppendLine(value);

    public void Clear() => sb.Clear();

    public override string ToString() => sb.ToString();

    /// <summary>
    /// The hero's level comes from the current game, a monster's from itself. The object id tells
    /// monsters with the same key apart.
    /// </summary>
    private static string GetLabel(Damageable? character) => character switch
    {
        PC hero => $"Lv.{Game.Current.Level.Level} {hero.Info.Localized_Name}({hero.Info.key_number})",
        MonsterController monster => $"Lv.{monster.Level} {monster.Info.Localized_Name}({monster.Info.key_number})(id:{monster.Object.Id})",
        _ => "",
    };
}
