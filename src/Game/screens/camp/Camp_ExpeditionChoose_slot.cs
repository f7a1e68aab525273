/*
 * Shows one hero or one relic as a selectable entry, depending on which Setup is called. A click
 * only passes the slot to the listener, which can read the hero or relic from it; the highlight
 * changes only through SetSelection.
 */
namespace HVT;

/// <summary>A hero that can be selected for an expedition, or a relic that can be selected for research.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class Camp_ExpeditionChoose_slot : Component
{
    public CharacterStarList stars = null!;
    public Image img_icon = null!;
    public SceneObject obj_selected = null!, obj_inUse = null!;
    public ButtonBase btn = null!;

    private Action<Camp_ExpeditionChoose_slot>? onClick;

    public CharacterCache? CharacterCache { get; private set; }

    public RelicItemCache? RelicCache { get; private set; }

    public void Setup(RelicItemCache relic)
    {
        RelicCache = relic;
        relic.ShowIconAndStars(img_icon, stars);
    }

    public void Setup(CharacterCache hero)
    {
        CharacterCache = hero;
        // The second argument is the number of ranks still missing: rank 3 of 5 would pass 3 and
        // 2.
        stars.SetStar(hero.Rank, CharacterCache.MaxRank - hero.Rank);
        img_icon.Sprite = SpriteAtlasManager.Get(hero.Info.resource_icon);
        obj_inUse.SetActive(Player.Camp_Expedition.IsCharacterOnExpedition(hero));
    }

    public void SetSelection(bool isSelected) => obj_selected.SetActive(isSelected);

    public void SetListener(Action<Camp_ExpeditionChoose_slot>? listener) => onClick = listener;

    /// <summary>
    /// Reads onClick at the time of the click, so the listener can be set or replaced after
    /// creation.
    /// </summary>
    protected override void OnCreate() => btn.SetListener(() => onClick?.Invoke(this));
}
