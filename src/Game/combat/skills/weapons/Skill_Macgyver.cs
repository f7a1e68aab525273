namespace HVT;

/// <summary>Fires rolling projectiles that pierce several monsters.</summary>
public class Skill_Macgyver : SkillBase_Ring;

/// <summary>Fires piercing ice shards.</summary>
public sealed class Skill_IceStatue : Skill_Macgyver;
