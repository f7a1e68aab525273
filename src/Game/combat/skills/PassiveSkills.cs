using System.Collections;

namespace HVT;

/// <summary>Placeholder for an instant skill. <see cref="SkillFactory"/> has already applied its effect.</summary>
public sealed class InstantSkill : Skill
{
    protected override IEnumerator Action()
    {
        yield break;
    }
}

/// <summary>Marks an object that shows where a skill will hit. Currently unused.</summary>
public sealed class SkillGuide : Component;

public abstract class PassiveSkill : Skill;

/// <summary>Changes a stat of all party members.</summary>
public sealed class PassiveSkill_Status : PassiveSkill
{
    private StatModifyData stat;

    protected override IEnumerator Action()
    {
        ApplyTo((PC)activator!);
        yield break;
    }

    public override void OnLevelChanged()
    {
        if (activator is PC hero)
            ApplyTo(hero);
    }

    public override void OnRemoved()
    {
        var party = Game.Current.Character.PcCaches;
        for (var i = 0; i < party.Count; i++)
            party[i].Status.RemoveAllModifiersBySource(stat.stat, this);
        Refresh(activator as PC);
    }

    public void ApplyTo(PC hero)
    {
        stat = Info!.GetBuffType(Level);
        var party = Game.Current.Character.PcCaches;
        for (var i = 0; i < party.Count; i++)
        {
            party[i].Status.RemoveAllModifiersBySource(stat.stat, this);
            party[i].Status.AddModifier(stat.stat, new StatModifier(stat.value, stat.modifierType, this));
        }
        Refresh(hero);
    }

    private void Refresh(PC? hero)
    {
        hero?.RefreshStat(stat.stat);
        if (stat.stat == EStat.MaxHp)
            foreach (var member in Game.Current.Character.PcCaches)
                if (member != hero?.Cache)
                    member.RefreshMaxHp();
    }
}
