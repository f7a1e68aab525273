using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Opens a skill box: icons of the skills fly out of a chest.</summary>
[ResourcePath("UI/Ingame/TreasureBox/Canvas_TreasureBox")]
public sealed class Canvas_TreasureBox : UiView
{
    internal const int CenterSlotIndex = 1;
    private const float HopInterval = 1.6f;
    private const float OpenedOffsetY = 200; // pixels by which the chest moves down when it opens

    private Vector2[] _slotLocalPositions = [];
    private Vector2 _closedChestPosition;
    private bool _opened;

    public TreasureBoxSlot[] slots = [];
    public ButtonBase btnOpen = null!;

    /// <summary>Start position of the icons.</summary>
    public SceneObject boxPosition = null!;
    public Animator boxAnim = null!;

    /// <summary>The chest and the glow around it. They move down to make room for the icons.</summary>
    public SceneObject stage = null!;

    /// <summary>Only visible while the chest is closed.</summary>
    public SceneObject closedView = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        _slotLocalPositions = Array.ConvertAll(slots, static it => it.Object.LocalPosition);
        _closedChestPosition = stage.LocalPosition;
        btnOpen.SetListener(OnClick_Open);
    }

    protected override void OnEnable() => InputManager.Instance.Register(this, Key.Z, _ => OnClick_Open());

    protected override void OnDisable() => InputManager.Instance.Unregister(this);

    public override void OnShow()
    {
        _opened = false;
        closedView.SetActive(true);
        stage.LocalPosition = _closedChestPosition;
        StartCoroutine(HopUntilOpened());
        foreach (var slot in slots)
            slot.Object.SetActive(false);
    }

    public void OnClick_Open()
    {
        if (_opened || !IsActive)
            return;
        _opened = true;
        StopAllCoroutines();
        StartCoroutine(DoAnim_Open(Game.Current.Skill.OpenSkillBox()));
    }

    private IEnumerator HopUntilOpened()
    {
        while (!_opened)
        {
            boxAnim.Play("shake");
            yield return Wait.RealSeconds(HopInterval);
        }
    }

    /// <summary>Returns the position of an icon's slot. A single icon uses the center slot.</summary>
    public Vector2 GetSlotLocalPosition(int index, int total) => _slotLocalPositions[total == 1 ? CenterSlotIndex : index];

    private IEnumerator DoAnim_Open(List<SkillLearnData> rewards)
    {
        closedView.SetActive(false);
        boxAnim.Play("open");
        Tween.Move(stage, _closedChestPosition - new Vector2(0, OpenedOffsetY)).WithDuration(0.3f).IgnoreTimeScale();
        BattleSound.ChestOpen.Play();
        yield return Wait.RealSeconds(0.3f);
        var startPositions = new List<Vector2>();
        for (var i = 0; i < slots.Length && i < rewards.Count; i++)
        {
            UiSound.Reveal.Play();
            var icon = slots[i].Object;
            icon.SetActive(true);
            slots[i].slot.Setup(SpriteAtlasManager.Get(rewards[i].skillInfo.res_image), "");
            icon.Position = boxPosition.Position;
            Tween.Move(icon, GetSlotLocalPosition(i, rewards.Count)).WithDuration(0.3f).WithEase(Ease.OutBack).IgnoreTimeScale();
            Tween.Scale(icon, 1).From(0.2f).WithDuration(0.3f).IgnoreTimeScale();
            startPositions.Add(icon.Parent!.ToWorld(GetSlotLocalPosition(i, rewards.Count)));
            yield return Wait.RealSeconds(0.1f);
        }
        yield return Wait.RealSeconds(0.5f);
        InputManager.Instance.Unregister(this);
        var result = UiManager.Add<Canvas_TreasureBoxResult>();
        result.Setup(rewards);
        result.DoAnim_Open(startPositions);
    }
}

[RequireComponent(typeof(UiRect))]
public sealed class TreasureBoxSlot : Component
{
    public ItemSlot slot = null!;
}

/// <summary>Shows the skills from an opened skill box as cards. The hero has already learned them.</summary>
[ResourcePath("UI/Ingame/TreasureBox/Canvas_TreasureBoxResult")]
public sealed class Canvas_TreasureBoxResult : UiView
{
    private const int CardsPerRow = 3;
    private const float SingleRowOffsetY = 190; // pixels; moves the first row to the center if there is no second one

    private Vector2[] _slotLocalPositions = [];
    private bool _enableBack;

    public TreasureBoxRessultSlot[] slots = [];
    public ButtonBase btnClose = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        _slotLocalPositions = Array.ConvertAll(slots, static it => it.Object.LocalPosition);
        btnClose.SetListener(OnClick_Close);
    }

    protected override void OnEnable() => InputManager.Instance.Register(this, Key.Z, _ => OnClick_Back());

    protected override void OnDisable() => InputManager.Instance.Unregister(this);

    public override void OnShow() => _enableBack = false;

    public void Setup(List<SkillLearnData> rewards)
    {
        for (var i = 0; i < slots.Length && i < rewards.Count; i++)
            slots[i].Setup(rewards[i]);
    }

    /// <param name="startPositions">Start position of each card on the screen.</param>
    public void DoAnim_Open(List<Vector2> startPositions) => StartCoroutine(OpenCo(startPositions));

    private IEnumerator OpenCo(List<Vector2> startPositions)
    {
        var rowOffset = startPositions.Count > CardsPerRow ? default : new Vector2(0, -SingleRowOffsetY);
        btnClose.Object.SetActive(false);
        foreach (var slot in slots)
            slot.Object.SetActive(false);
        for (var i = 0; i < slots.Length && i < startPositions.Count; i++)
        {
            var cardObject = slots[i].Object;
            cardObject.SetActive(true);
            cardObject.Position = startPositions[i];
            Tween.Move(cardObject, _slotLocalPositions[startPositions.Count == 1 ? Canvas_TreasureBox.CenterSlotIndex : i] + rowOffset).WithDuration(0.3f).IgnoreTimeScale();
            Tween.Scale(cardObject, 1).From(0.2f).WithDuration(0.3f).WithEase(Ease.OutBack).IgnoreTimeScale();
            yield return Wait.RealSeconds(0.2f);
        }
        btnClose.Object.SetActive(true);
        Tween.Scale(btnClose.Object, 1).From(0.3f).WithDuration(0.2f).WithEase(Ease.OutBack).IgnoreTimeScale();
        Pointer.BlockClicks(0.2f); // gives the player time to see the last card
        _enableBack = true;
    }

    public void OnClick_Back() => OnClick_Close();

    /// <summary>Closes this window and the skill box behind it.</summary>
    public void OnClick_Close()
    {
        if (_enableBack && IsActive)
            UiManager.Clear();
    }
}

[RequireComponent(typeof(UiRect))]
public sealed class TreasureBoxRessultSlot : Component
{
    public SkillCard card = null!;
    public SceneObject objNew = null!;
    public SceneObject objUpgrade = null!;

    public void Setup(SkillLearnData learned)
    {
        card.Show(learned.skillInfo, learned.level);
        card.stars.Show(learned.skillInfo, learned.level);
        objUpgrade.SetActive(learned.skillInfo.IsUpgradeSkill);
        objNew.SetActive(learned.level == 1);
    }
}
