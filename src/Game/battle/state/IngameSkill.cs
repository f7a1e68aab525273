namespace HVT;

/// <summary>
/// Skills of a run: the available and the learned ones, unspent points and the cards on offer. Only changes the saved
/// run; the battle creates and removes skill objects in response to the three events.
/// </summary>
public sealed partial class IngameSkill
{
    /// <summary>The hero can have this many attack skills, plus the same number of buffs. Evolved skills don't count.</summary>
    public const int MAX_SKILL_COUNT = 6;

    private List<SkillInfo> m_availableSkills = [];
    private IngameSaveData_Skill _data = new();

    public List<IngameSkillCache> AttackSkills { get; } = [];

    public List<IngameSkillCache> BuffSkills { get; } = [];

    public List<IngameSkillCache> AllSkills { get; } = [];

    /// <summary>Cards that are offered before any random ones. Not saved.</summary>
    public List<SkillLearnData> skill_tan { get; } = [];

    /// <summary>Number of skills learned or upgraded since the battle was loaded.</summary>
    public int _skillLearnCount { get; private set; }

    public event Action<IngameSkillCache>? OnNewSkillLearn;
    public event Action<IngameSkillCache>? OnSkillLevelUp;
    public event Action<IngameSkillCache>? OnRemoveSkill;

    public int Point => _data.skillPoint;

    public bool HasSkillBoxKey => _data.skillBoxes.Count > 0;

    public int RerollCount => _data.skillRerollCnt;

    public int AdCount => _data.skillRerollAdCnt;

    /// <summary>Call this after the party has been loaded: its main hero can have starting skills.</summary>
    public void Init()
    {
        _data = IngamePlayer.CurrentRun.skill;
        m_availableSkills = GetCurrentGameAvailableSkills();
        if (_data.skills.Count == 0)
            LearnStartSkills();
        foreach (var record in _data.skills)
            AddLearnedSkill(new IngameSkillCache(record));
        if (Point > 0 && _data.skillSelections.Count == 0)
            RollSelection(); // the saved run has no valid cards left, e.g. because their skills no longer exist: offer new ones
        ReplaceObsoleteCards();
    }

    private void LearnStartSkills()
    {
        var hero = Game.Current.Character.GetMainCharacter()!.Status;
        _data.skillRerollFreeCnt = (int)hero.GetValue(EStat.FreeSkillChange);
        if (GetCurrentWeaponSkillOrDefault() is { } weapon)
            _data.skills.Add(new SkillData
            {
                skillKey = weapon.key_number,
                level = Math.Min((int)hero.GetValue(EStat.WeaponSkillOnStart) + 1, IngameSkillCache.GetMaxLevel(weapon)),
            });

        var candidates = GetLearnableSkills(ESkillCategory.attack);
        for (var left = (int)hero.GetValue(EStat.ActiveSkillOnStart); left > 0; left--)
        {
            var drawn = candidates.SelectRandom()!;
            if (_data.skills.Find(skill => skill.skillKey == drawn.key_number) is { } known)
                known.level = Math.Min(known.level + 1, IngameSkillCache.GetMaxLevel(drawn));
            else
                _data.skills.Add(new SkillData { skillKey = drawn.key_number, level = 1 });
        }
    }

    /// <summary>
    /// Returns all skills that can be offered in this run: the weapon skill, the basic and evolved skills, and those of the
    /// party's heroes. Each skill group is represented by only one skill, preferably a hero's.
    /// </summary>
    public List<SkillInfo> GetCurrentGameAvailableSkills()
    {
        var skills = new List<SkillInfo>();
        if (GetCurrentWeaponSkillOrDefault() is { } weapon)
            skills.Add(weapon);
        foreach (var info in Table.Skill.Values)
            if (info.acquire_type == ESkillAcquireType.basic || info.IsUpgradeSkill)
                skills.Add(info);
        foreach (var hero in Game.Current.Character.PcCaches)
            foreach (var key in Player.Character.GetCache(hero.Data.chrKey)?.UniqueSkills ?? [])
                skills.Add(Table.Skill[key]);

        var groups = new Dictionary<int, SkillInfo>();
        foreach (var info in skills)
            if (info.group > 0 && (!groups.TryGetValue(info.group, out var best)
                || (best.acquire_type != ESkillAcquireType.character && info.acquire_type == ESkillAcquireType.character)))
                groups[info.group] = info;
        var kept = new HashSet<int>();
        skills.RemoveAll(info => info.group > 0 && (!ReferenceEquals(groups[info.group], info) || !kept.Add(info.group)));
        return skills;
    }

    /// <summary>The available skills of a category, except the weapon skill and evolved skills.</summary>
    private List<SkillInfo> GetLearnableSkills(ESkillCategory category) =>
        m_availableSkills.FindAll(info => info is { acquire_type: not ESkillAcquireType.weapon, IsUpgradeSkill: false } && info.skill_type == category);

    public static SkillInfo? GetCurrentWeaponSkillOrDefault()
    {
        if (Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon) is not { } weapon)
            return Table.Skill[Table.Const.default_skill_key];
        foreach (var info in Table.Skill.Values)
            if (info.acquire_type == ESkillAcquireType.weapon && info.acquire_key == weapon.Info.equip_group)
                return info;
        return null;
    }

    public IngameSkillCache? GetSkillOrNull(SkillInfo info) => FindLearnedSkill(info.key_number);

    public bool IsAvailable(SkillInfo info) => m_availableSkills.Contains(info);

    // ---- learning

    /// <summary>Learns a skill or raises its level. Instant skills aren't kept: they only raise <see cref="OnNewSkillLearn"/>.</summary>
    public IngameSkillCache LearnSkill(SkillInfo info)
    {
        _skillLearnCount++;
        if (GetSkillOrNull(info) is { } known)
        {
            if (!known.IsMaxLevel)
            {
                known._data.level++;
                OnSkillLevelUp?.Invoke(known);
            }
            return known;
        }
        var newSkill = new IngameSkillCache(new SkillData { skillKey = info.key_number, level = 1 });
        if (AddLearnedSkill(newSkill))
            _data.skills.Add(newSkill._data);
        OnNewSkillLearn?.Invoke(newSkill);
        return newSkill;
    }

    /// <summary>Removes the skill that an evolved skill replaces: the first of its two ingredients.</summary>
    public void RemoveFormulaSkill(SkillInfo info)
    {
        if (info.IsUpgradeSkill && FindLearnedSkill(Table.SkillFormula[info.appear_formula].skill1) is { } ingredient)
            RemoveSkill(ingredient);
    }

    /// <summary>Removes a skill for the rest of the run: it won't be offered again.</summary>
    public void RemoveSkill(IngameSkillCache skill)
    {
        AttackSkills.Remove(skill);
        BuffSkills.Remove(skill);
        AllSkills.Remove(skill);
        _data.skills.Remove(skill._data);
        _data.prevLearnSkills.Add(skill.Info.key_number);
        OnRemoveSkill?.Invoke(skill);
    }

    public void RemoveAllSkills()
    {
        for (var i = AllSkills.Count - 1; i >= 0; i--)
            RemoveSkill(AllSkills[i]);
        _data.prevLearnSkills.Clear();
    }

    private bool AddLearnedSkill(IngameSkillCache skill)
    {
        if (skill.Info.skill_type is not (ESkillCategory.attack or ESkillCategory.buff))
            return false;
        (skill.Info.skill_type == ESkillCategory.attack ? AttackSkills : BuffSkills).Add(skill);
        AllSkills.Add(skill);
        return true;
    }

    private IngameSkillCache? FindLearnedSkill(int key)
    {
        for (var i = 0; i < AllSkills.Count; i++)
            if (AllSkills[i].Info.key_number == key)
                return AllSkills[i];
        return null;
    }
}
