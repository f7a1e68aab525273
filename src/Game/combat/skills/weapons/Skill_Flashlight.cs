namespace HVT;

/// <summary>A cone of light that damages enemies in front of the hero.</summary>
public sealed class Skill_Flashlight : SkillBase_DotGround
{
    public override void Tick(float step)
    {
        base.Tick(step);
        var front = ((CharacterBase)activator!).Movement.Front;
        dotGround.Object.Rotation = Util.SignedAngle(front);
        ((DOTGround_Angle)dotGround).front = front;
    }
}
