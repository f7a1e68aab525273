namespace HVT;

/// <summary>Shows the icon, name and stars of a skill. An empty slot only shows its frame.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class Pause_SkillSlot : Component
{
    public SceneObject slot = null!;
    public Image icon = null!;
    public Text textName = null!;
    public SkillStarList stars = null!;

    public void SetSkill(IngameSkillCache skill) => SetSkill(new SkillLearnData(skill.Info, skill.Level));

    public void SetSkill(SkillLearnData skill)
    {
        slot.SetActive(true);
        icon.Sprite = SpriteAtlasManager.Get(skill.skillInfo.res_image);
        textName.Value = skill.skillInfo.Name_Localized;
        stars.Show(skill.skillInfo, skill.level);
    }

    public void SetEmpty() => slot.SetActive(false);
}
