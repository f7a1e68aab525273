using System.Collections;

namespace HVT;

/// <summary>Builds skills from their rows.</summary>
public static class SkillFactory
{
    /// <summary>Null for a category that nobody can use.</summary>
    public static Skill? CreateNewSkill(SkillInfo info)
    {
        if (info.skill_type == ESkillCategory.none)
            return null;
        var skill = new SceneObject(info.key_number.ToString(System.Globalization.CultureInfo.InvariantCulture)).Add<IdleSkill>();
        skill.Setup(info);
        skill.SetLevel(1);
        return skill;
    }
}

/// <summary>Stands for skills that have no class yet.</summary>
public sealed class IdleSkill : CoolTimeSkill
{
    protected override IEnumerator Action()
    {
        yield break;
    }
}
