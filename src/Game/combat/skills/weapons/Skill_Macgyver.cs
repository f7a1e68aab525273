namespace HVT;

/// <summary>Rolling things that go through several creatures.</summary>
public class Skill_Macgyver : SkillBase_Ring;

/// <summary>The same with splinters of ice.</summary>
public sealed class Skill_IceStatue : Skill_Macgyver;
