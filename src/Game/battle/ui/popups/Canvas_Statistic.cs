namespace HVT;

/// <summary>Shows how much damage each attack skill has dealt, in descending order.</summary>
[ResourcePath("UI/Ingame/Statistic/Canvas_Statistic")]
public sealed class Canvas_Statistic : UiView
{
    public Statistic_SkillSlot[] attackSlots = [];

    public override void OnShow()
    {
        var skills = Game.Current.Skill.AttackSkills.OrderByDescending(static skill => skill.Damage).ToList();
        for (var i = 0; i < attackSlots.Length; i++)
            if (i < skills.Count)
                attackSlots[i].SetSkill(skills[i]);
            else
                attackSlots[i].SetEmpty();
    }
}

[RequireComponent(typeof(UiRect))]
public sealed class Statistic_SkillSlot : Component
{
    private const float BarAnimationTime = 0.4f;

    public SceneObject slot = null!;
    public Image icon = null!;
    public Slider slider = null!;
    public Text textName = null!;
    public Text textDamage = null!;
    public Text textRate = null!;
    public SkillStarList star = null!;

    public void SetSkill(IngameSkillCache skill)
    {
        slot.SetActive(true);
        icon.Sprite = SpriteAtlasManager.Get(skill.Info.res_image);
        var damage = skill.Damage;
        var share = damage == 0 ? 0 : damage / DamageRecorder.GetTotalValue();
        Tween.Value(0, (float)share, it => slider.Value = it).WithDuration(BarAnimationTime).BindTo(slider.Object).IgnoreTimeScale();
        textName.Value = skill.Info.Name_Localized;
        textDamage.Value = ((long)damage).ToNumString(); // abbreviated, because damage can reach millions
        textRate.Value = FormatPercent(share);
        star.Show(skill.Info, skill.Level);
    }

    /// <summary>Formats 0.25 as "25.00%". Removes the space that the invariant culture adds before the percent sign.</summary>
    private static string FormatPercent(double share) => share.ToString("p2").Replace(" ", "", StringComparison.Ordinal);

    public void SetEmpty() => slot.SetActive(false);
}
