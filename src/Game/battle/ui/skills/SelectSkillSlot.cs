using System.Numerics;

namespace HVT;

/// <summary>A skill card that the player can choose.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class SelectSkillSlot : Component
{
    private const float OffscreenOffsetY = -900; // pixels; cards start this far below their final position
    private const float DealStartRotation = -9; // degrees

    public SkillCard card = null!;
    public Button btn = null!;
    public SceneObject objNew = null!;
    public SceneObject objHot = null!;

    /// <summary>Shows the skill that this buff can be combined with, highlighted if the skill has been learned.</summary>
    public SceneObject objUpgrade = null!;
    public Image imgUpgrade = null!;
    public Sequence animUpgrade = null!;
    public SceneObject objUpgradeLight = null!;

    public Action<SelectSkillSlot>? click { get; set; }

    public SkillInfo Info { get; private set; } = null!;

    protected override void OnCreate() => btn.AddClickHandler(OnClick_Btn);

    public void OnClick_Btn() => click?.Invoke(this);

    public void Setup(SkillInfo info)
    {
        Info = info;
        var learned = Game.Current.Skill.GetSkillOrNull(info);
        var isRecommended = IsRecommended(info);
        objHot.SetActive(isRecommended);
        objNew.SetActive(!isRecommended && learned is null);
        card.Show(info, (learned?.Level ?? 0) + 1);
        if (learned is null && info.IsUpgradeSkill)
            card.stars.SetUpgradeStar(true);
        else
            card.stars.SetStar(learned?.Level ?? 0, 1);
        RefreshFormulaSkillDisplay(info);
    }

    private static bool IsRecommended(SkillInfo info)
    {
        if (Game.Current.CurStage is not { stage_type: EStageType.normal, chapter_num: <= 2 })
            return false;
        foreach (var key in Table.Const.guide_skill_hot.AsSpan().Split(','))
            if (int.TryParse(Table.Const.guide_skill_hot.AsSpan()[key], out var recommendedKey) && recommendedKey == info.key_number)
                return true;
        return false;
    }

    public void RefreshFormulaSkillDisplay(SkillInfo info)
    {
        objUpgrade.SetActive(false);
        if (info.skill_type != ESkillCategory.buff)
            return;
        foreach (var formula in Table.SkillFormula.Values)
        {
            if (!formula.HasSkill(info.key_number) || formula.GetOtherSkill(info.key_number) is not (> 0 and var other))
                continue;
            var otherSkill = Table.Skill[other];
            if (!Game.Current.Skill.IsAvailable(otherSkill))
                continue;
            var known = Game.Current.Skill.GetSkillOrNull(otherSkill) is not null;
            objUpgrade.SetActive(true);
            objUpgradeLight.SetActive(known);
            animUpgrade.Stop();
            imgUpgrade.Sprite = SpriteAtlasManager.Get(otherSkill.res_image);
            if (!known)
                continue;
            animUpgrade.Play();
            return;
        }
    }

    // ---- card animations

    public void Deal(float delay)
    {
        var cardObject = card.Object;
        Tween.Kill(cardObject);
        cardObject.LocalScale = Vector2.One;
        Tween.Rotate(cardObject, 0).From(DealStartRotation).WithDelay(delay).WithDuration(0.3f).IgnoreTimeScale();
        Tween.Move(cardObject, default).From(new Vector2(0, OffscreenOffsetY)).WithDelay(delay).WithDuration(0.3f).WithEase(Ease.OutBack).IgnoreTimeScale();
    }

    /// <summary>Enlarges the chosen card and moves the others off the screen.</summary>
    public void Leave(bool isChosen)
    {
        var cardObject = card.Object;
        Tween.Kill(cardObject);
        if (isChosen)
            Tween.Scale(cardObject, 1.12f).WithDuration(0.18f).WithEase(Ease.OutBack).IgnoreTimeScale();
        else
            Tween.Move(cardObject, new Vector2(0, OffscreenOffsetY)).WithDuration(0.2f).WithEase(Ease.InQuad).IgnoreTimeScale();
    }
}
