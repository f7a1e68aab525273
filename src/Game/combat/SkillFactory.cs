namespace HVT;

/// <summary>Builds skills from their rows.</summary>
public static class SkillFactory
{
    /// <summary>Null for a category that nobody can use.</summary>
    public static Skill? CreateNewSkill(SkillInfo info) => null;
}
