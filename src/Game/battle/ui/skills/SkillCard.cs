namespace HVT;

/// <summary>Content that all skill cards share: icon, name, description and stars. The color depends on the type of skill.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class SkillCard : Component
{
    public Text textName = null!;
    public Text textDesc = null!;
    public Image imgIcon = null!;
    public SkillStarList stars = null!;

    /// <summary>Objects that are only visible on cards of attack skills.</summary>
    public List<SceneObject> actives = [];
    /// <summary>Objects that are only visible on cards of buffs.</summary>
    public List<SceneObject> passives = [];
    /// <summary>Objects that are only visible on cards of evolved skills.</summary>
    public List<SceneObject> upgrades = [];

    /// <param name="level">Level to describe.</param>
    public void Show(SkillInfo info, int level)
    {
        textName.Value = info.Name_Localized;
        textDesc.Value = info.GetLevelData(level).Desc_Localized;
        imgIcon.Sprite = SpriteAtlasManager.Get(info.res_image);
        if (info.skill_type == ESkillCategory.buff)
            ActiveObjects(1);
        else if (info.skill_type == ESkillCategory.attack)
            ActiveObjects(info.IsUpgradeSkill ? 2 : 0);
    }

    public void ActiveObjects(int index)
    {
        Switch(actives, index == 0);
        Switch(passives, index == 1);
        Switch(upgrades, index == 2);

        static void Switch(List<SceneObject> objects, bool on)
        {
            foreach (var it in objects)
                it.SetActive(on);
        }
    }
}
