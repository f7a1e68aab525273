namespace HVT;

/// <summary>
/// The monster's skills. Most can only be used while the monster's health percentage is between two limits. Others are triggered
/// when the monster touches the hero or dies.
/// </summary>
public partial class MonsterController
{
    private readonly List<Skill> m_skills = [];

    // Range of the monster's health in which each skill is used, as fractions. "From" is the upper limit.
    private readonly List<(float From, float To)> skillCondition = [];
    private Skill? m_deadSkill;
    private Skill? m_playerTouchSkill;
    private Skill? shot;
    private Skill? m_currentActivatingSkill;

    public List<Skill> Skills => m_skills;

    public bool IsUsingSkill => m_currentActivatingSkill is not null;

    private void InitSkills(MonsterSkillGroupInfo group)
    {
        CreateSkill(group.skill_hp_from_1, group.skill_hp_to_1, group.skill_key_1, group.skill_level_1);
        CreateSkill(group.skill_hp_from_2, group.skill_hp_to_2, group.skill_key_2, group.skill_level_2);
        CreateSkill(group.skill_hp_from_3, group.skill_hp_to_3, group.skill_key_3, group.skill_level_3);
        CreateSkill(group.skill_hp_from_4, group.skill_hp_to_4, group.skill_key_4, group.skill_level_4);
        CreateSkill(group.skill_hp_from_5, group.skill_hp_to_5, group.skill_key_5, group.skill_level_5);
    }

    public void CreateSkill(int hpFrom, int hpTo, int skillKey, int level)
    {
        if (skillKey == 0)
            return;
        var info = Table.MonsterSkill[skillKey];
        var skill = SkillFactory.CreateNewSkill(info, level);
        skill.SetActivator(this);
        if (info.trigger == "dead")
            m_deadSkill = skill;
        else if (info.trigger == "touch")
            m_playerTouchSkill = skill;
        else
        {
            m_skills.Add(skill);
            skillCondition.Add((hpFrom.ToRate() + 0.001f, hpTo.ToRate()));
        }
    }

    /// <summary>Updates the cooldowns and starts a skill that is ready. Skips skills that need a different amount of health.</summary>
    protected virtual void UpdateSkill(float step)
    {
        if (m_currentActivatingSkill is { IsActivating: false })
        {
            m_currentActivatingSkill = null;
            Actor.PlayLoopAction("move");
        }
        for (var i = 0; i < m_skills.Count; i++)
        {
            var (from, to) = skillCondition[i];
            if (HpRate > from || HpRate < to)
                continue;
            var skill = m_skills[i];
            skill.Tick(step);
            if (m_currentActivatingSkill is not null || !skill.CanActivate())
                continue;
            m_currentActivatingSkill = skill;
            skill.Activate();
            if (IsDead)
                return; // the skill has killed the monster that used it
        }
    }

    /// <summary>Destroys all skills except the death skill.</summary>
    private void DestroySkills()
    {
        m_currentActivatingSkill = null;
        for (var i = m_skills.Count - 1; i >= 0; i--)
            m_skills[i].Destroy();
        m_skills.Clear();
        skillCondition.Clear();
        shot?.Destroy();
        m_playerTouchSkill?.Destroy();
        shot = m_playerTouchSkill = null;
    }

    private void ReleaseSkillsAndAttack()
    {
        DestroySkills();
        m_deadSkill?.Destroy();
        m_deadSkill = null;
        if (m_attack is null)
            return;
        PoolManager.Instance.ReleaseClass(m_attack);
        m_attack = null;
    }
}
