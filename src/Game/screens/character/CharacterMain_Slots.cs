namespace HVT;

/// <summary>Shows a skill that the hero gets at a certain rank.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class CharacterMain_SkillSlot : Component
{
    public SceneObject[] obj_stars = [];
    public Image img_skillIcon = null!;
    public Text text_skillName = null!;
    public SceneObject obj_lock = null!;
    public Button btn = null!;

    public void Setup(CharacterUpgradeInfo row, int rank)
    {
        obj_stars.ShowFirst(row.rank);
        img_skillIcon.Sprite = SpriteAtlasManager.Get(row.icon);
        text_skillName.Value = row.Localized_Name;
        obj_lock.SetActive(rank < row.rank);
    }
}

/// <summary>Shows the bonus that a hero gets for reaching a level.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class CharacterMain_Enhance_LevelSlot : Component
{
    public Text text_level = null!, text_desc = null!;
    public SceneObject obj_all = null!, obj_dim = null!;

    public void Setup(CharacterUpgradeInfo row, int level)
    {
        text_level.Value = $"Lv.{row.level}";
        text_desc.Value = row.GetLocalized_Desc();
        obj_all.SetActive(row.IsGlobal);
        obj_dim.SetActive(level < row.level);
    }
}

/// <summary>Shows the bonus that a hero gets for reaching a rank.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class CharacterMain_Enhance_RankSlot : Component
{
    public SceneObject[] obj_stars = [];
    public Text text_name = null!, text_desc = null!;
    public SceneObject obj_dim = null!;

    public void Setup(CharacterUpgradeInfo row, int rank)
    {
        obj_stars.ShowFirst(row.rank);
        text_name.Value = row.Localized_Name;
        text_desc.Value = row.GetLocalized_Desc();
        obj_dim.SetActive(rank < row.rank);
    }
}

internal static class StarExtensions
{
    public static void ShowFirst(this SceneObject[] stars, int count)
    {
        for (var i = 0; i < stars.Length; i++)
            stars[i].SetActive(i < count);
    }
}
