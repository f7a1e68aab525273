namespace HVT;

/// <summary>The stages of a chapter, with the boss of the selected stage.</summary>
public sealed class WorldStage : Component
{
    public Text textStageName = null!;
    public Image imgStage = null!;
    public SceneObject monsterRanderModelParent = null!;
    public WorldStageSlot[] slots = [];
    public WorldStageSlotLine[] slotLines = [];

    private List<StageInfo> _stages = [];
    private MonsterInfo? _boss;
    private Action<int>? _onClick;

    public StageInfo SelectedStage { get; private set; } = null!;

    /// <param name="onClick">Receives the index of the clicked stage.</param>
    public void SetListener(Action<int> onClick) => _onClick = onClick;

    public void Setup(List<StageInfo> stages)
    {
        _stages = stages;
        SelectStage(stages[0].key_number);
    }

    public void SelectStage(int stageKey)
    {
        if (_stages.Find(stage => stage.key_number == stageKey) is not { } newStage)
            return;
        SelectedStage = newStage;
        Refresh();
    }

    public StageInfo? GetStageOrNull(int index) => index < _stages.Count ? _stages[index] : null;

    public void Refresh()
    {
        for (var i = 0; i < slots.Length; i++)
            RefreshSlot(i);
        textStageName.Value = SelectedStage.StageName_Localized;
        imgStage.Sprite = SpriteAtlasManager.Get(Table.Chapter[SelectedStage.chapter_num].res_icon);
        if (!Table.Monster.TryGetValue(SelectedStage.boss_final_key, out var boss) || boss == _boss)
            return;
        _boss = boss;
        OutgameManager.CreateMonster(boss, monsterRanderModelParent);
        monsterRanderModelParent.SetActive(false); // deactivate and reactivate the object to restart its animation
        monsterRanderModelParent.SetActive(true);
    }

    protected override void OnCreate()
    {
        for (var i = 0; i < slots.Length; i++)
        {
            var index = i;
            slots[i].btn.AddClickHandler(() => _onClick?.Invoke(index));
        }
    }

    private void RefreshSlot(int index)
    {
        var stage = GetStageOrNull(index);
        var slot = slots[index];
        slot.Object.SetActive(stage is not null);
        var line = index > 0 ? slotLines[index - 1] : null;
        line?.Object.SetActive(stage is not null);
        if (stage is null)
            return;
        var (isCleared, unlocked) = (Player.Stage.IsStageCleared(stage.key_number), Player.Stage.IsUnlocked(stage.key_number));
        if (isCleared)
            slot.SetState_Clear();
        else if (unlocked)
            slot.SetState_Normal();
        else
            slot.SetState_Lock();
        slot.SetSelection(stage == SelectedStage);
        line?.SetCleared(isCleared || unlocked);
    }
}

/// <summary>A stage on the map: cleared, unlocked or locked.</summary>
public sealed class WorldStageSlot : Component
{
    public SceneObject obj_Clear = null!, obj_Select = null!, obj_Lock = null!;
    public Button btn = null!;

    public void SetState_Clear() => Show(isCleared: true, isLocked: false);

    public void SetState_Normal() => Show(isCleared: false, isLocked: false);

    public void SetState_Lock() => Show(isCleared: false, isLocked: true);

    public void SetSelection(bool isSelected) => obj_Select.SetActive(isSelected);

    public void ShakeLock() => Tween.Rotate(obj_Lock, 0).From(12).WithDuration(0.3f).WithEase(Ease.OutElastic).IgnoreTimeScale();

    private void Show(bool isCleared, bool isLocked)
    {
        obj_Clear.SetActive(isCleared);
        obj_Lock.SetActive(isLocked);
    }
}

/// <summary>The line between two stages on the map.</summary>
public sealed class WorldStageSlotLine : Component
{
    public SceneObject obj_dim = null!;

    /// <param name="isCleared">Whether the stage at the end of the line is unlocked.</param>
    public void SetCleared(bool isCleared) => obj_dim.SetActive(!isCleared);
}
