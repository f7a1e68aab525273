namespace HVT;

/// <summary>Pause screen, with the learned skills and active stage buffs.</summary>
[ResourcePath("UI/Ingame/Pause/Canvas_Pause")]
public sealed class Canvas_Pause : UiView
{
    public Pause_SkillSlot[] attackSlots = [];
    public Pause_SkillSlot[] buffSlots = [];
    public SizeSetter<Pause_BuffSlot> stageBuffSlots = null!;
    public SceneObject noStageBuffsText = null!;
    public ButtonBase btnStageBuff = null!;
    public ButtonBase btnContinue = null!;
    public ButtonBase btnStatistic = null!;
    public ButtonBase btnSound = null!;
    public ButtonBase btnHome = null!;

    /// <summary>Visible while the sound is off.</summary>
    public SceneObject imgSound = null!;
    public SceneObject imgSoundOn = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        btnStageBuff.SetListener(OnClick_StageBuff);
        btnContinue.SetListener(OnClick_Continue);
        btnStatistic.SetListener(OnClick_Statistic);
        btnSound.SetListener(OnClick_Sound);
        btnHome.SetListener(OnClick_Home);
    }

    public override void OnShow()
    {
        var run = Game.Current;
        Show(attackSlots, run.Skill.AttackSkills);
        Show(buffSlots, run.Skill.BuffSkills);
        if (stageBuffSlots.Count == 0)
        {
            var buffs = run.StageBuff.GetStageBuffs();
            stageBuffSlots.Fill(buffs, static (slot, buff) => slot.SetUp(SpriteAtlasManager.Get(buff.resource_icon)));
        }
        noStageBuffsText.SetActive(stageBuffSlots.Count == 0);
        btnStageBuff.button!.Interactable = stageBuffSlots.Count > 0;
        UpdateSoundIcon(GameSettings.BgmOnOff);
    }

    private static void Show(Pause_SkillSlot[] slots, List<IngameSkillCache> skills)
    {
        for (var i = 0; i < slots.Length; i++)
            if (i < skills.Count)
                slots[i].SetSkill(skills[i]);
            else
                slots[i].SetEmpty();
    }

    private void UpdateSoundIcon(bool on)
    {
        imgSound.SetActive(!on);
        imgSoundOn.SetActive(on);
    }

    public void OnClick_StageBuff() => UiManager.Add<Canvas_StageBuff>().SetUp(1);

    public void OnClick_Continue() => UiManager.Pop(this, true);

    public void OnClick_Statistic() => UiManager.Add<Canvas_Statistic>();

    /// <summary>Turns music and sound effects on or off.</summary>
    public void OnClick_Sound()
    {
        var on = !GameSettings.BgmOnOff;
        GameSettings.BgmOnOff.Value = GameSettings.SfxOnOff.Value = on;
        Bramwick.Sounds.SoundManager.Instance.SetBgmOnOff(on);
        Bramwick.Sounds.SoundManager.Instance.SetSfxOnOff(on);
        UpdateSoundIcon(on);
    }

    public void OnClick_Home()
    {
        var stage = Game.Current.CurStage;
        var question = Popup_Common.Open("ingame_menu_popup_exit_title",
            stage.stage_type != EStageType.normal ? "ingame_menu_popup_exit_desc_trial"
            : Player.Stage.IsStageCleared(stage.key_number) ? "ingame_menu_popup_exit_desc_lit"
            : "ingame_menu_popup_exit_desc");
        question.buttonOk.SetString(LocalizationManager.GetLocalizedString("button_common_quit"));
        question.buttonCancel.SetString(LocalizationManager.GetLocalizedString("button_common_resume"));
        question.buttonOk.SetListener(() =>
        {
            question.Destroy();
            Game.Current.EndGame(win: false, endByUser: true); // does nothing if the run has just ended
            OnClick_Continue(); // close the pause screen: the result screen follows
        });
    }
}

/// <summary>Icon of a stage buff.</summary>
public sealed class Pause_BuffSlot : Component
{
    public Image icon = null!;

    public void SetUp(Sprite? sprite) => icon.Sprite = sprite;
}
