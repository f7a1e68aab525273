using Emberwatch.Engine;

namespace HVT;

/// <summary>A piece of equipment in detail: what it is, its main value, and a line for each of its traits.</summary>
public sealed partial class EquipDesc : Component
{
    public ItemTier imgTier = null!;
    public ItemSlotBase slot = null!;
    public Text text_level = null!;
    public Text text_baseStatName = null!;
    public Text text_baseStatValue = null!;
    public Image img_baseStat = null!;
    public EquipDesc_ItemOption[] descOptions = [];
    public Sprite? statIcon_Hp, statIcon_Damage, statIcon_CritDamage, statIcon_AttackSpeed;
}

/// <summary>One trait, quiet and locked until the piece has the rank for it.</summary>
public sealed class EquipDesc_ItemOption : Component
{
    public Text text_main = null!;
    public SceneObject obj_lock = null!;
    public Image rankIcon = null!;
    public Color statTextColor_Active = Color.White;
    public Color statTextColor_Deactive = new(0.5f, 0.5f, 0.5f);
    public Sprite[] rankColorSprites = [];

    public void SetLockedState(bool unlocked)
    {
        text_main.Color = unlocked ? statTextColor_Active : statTextColor_Deactive;
        obj_lock.SetActive(!unlocked);
    }

    public void SetRankColor(ERank rank) => rankIcon.Sprite = rankColorSprites[(int)rank - 1];
}
