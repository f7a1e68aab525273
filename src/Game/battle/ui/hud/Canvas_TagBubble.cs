using System.Collections;
using USM;

namespace HVT;

public enum EGameSystemState
{
    Disabled = 0,
    Locked = 1,
    Unlocked = 2,
}

/// <summary>HUD panel of the next hero, to whom the player can switch: health, switch cooldown and a speech bubble.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class Canvas_TagBubble : Component
{
    private const float FirstSpeechBubbleDelay = 1; // scaled seconds before the first speech bubble

    private readonly List<TagBubbleInfo> bubbles = [];
    private readonly Dictionary<TagBubbleInfo, (bool Previous, bool Latest)> _prevBubbleCondition = [];
    private Coroutine? _speechCoroutine;
    private float _timer;
    private float _coolTimer;
    private bool _chatBubbleActive;
    private bool _taggable;
    private int _shownCooldown = -1;

    /// <summary>Arrow that rotates while the player can switch heroes.</summary>
    public Animator anim_chrArrow = null!;
    public Slider sliderTagChrHp = null!;
    public Image imgTagCharacter = null!;
    public Image imgTagCooltime = null!;
    public Text textTagCooltime = null!;
    public Image img_bubbleCharacter = null!;
    public Animator anim_chatBubble = null!;
    public Text text_chatBubble = null!;
    public UiStateMachineBehaviour usm_lock = null!;
    public SceneObject obj_unlockEff = null!;
    public Button btn_lock = null!;

    public EGameSystemState tagSystemState { get; private set; }

    protected override void OnStart()
    {
        btn_lock.AddClickHandler(OnClick_Lock);
        if (Game.Current is not { CurStage: var stage }) // no battle is running, e.g. in a preview of the template
            return;
        var tutorialStage = stage is { stage_type: EStageType.normal, chapter_num: 1 } ? stage.stage_num : int.MaxValue;
        tagSystemState = tutorialStage <= 2 ? EGameSystemState.Locked : EGameSystemState.Unlocked;
        obj_unlockEff.SetActive(tutorialStage == 3);
        OnPlayerSwitched();
        if (tagSystemState == EGameSystemState.Locked)
        {
            usm_lock.Play("locked");
            imgTagCharacter.Color = new Color(0, 0, 0, 0.55f); // dark silhouette: the hero isn't unlocked yet
            return;
        }
        usm_lock.Play("unlocked");
        if (tutorialStage == 3)
            StartCoroutine(ShowTutorialText(1.5f, LocalizationManager.GetLocalizedString("ingame_guide_tagmatch_unlocked"), 4));
        bubbles.AddRange(Table.TagBubble.Values.OrderBy(static it => it.order));
        UpdateChatBubbleState();
    }

    protected override void OnEnable() => UiEventManager<UiEvent>.Instance.Register(this, UiEvent.Ingame_PlayerSwitch, _ =>
    {
        HideChatBubble(); // only the next hero speaks, and he has just become the active one
        OnPlayerSwitched();
    });

    protected override void OnDisable() => UiEventManager<UiEvent>.Instance.Unregister(this);

    protected override void OnUpdate()
    {
        if (tagSystemState != EGameSystemState.Unlocked)
            return;
        UpdateChatBubble();
        UpdateCharacterIcon();
    }

    // ---- next hero

    public void OnPlayerSwitched()
    {
        var nextHero = Game.Current.Character.GetNextCharacter();
        imgTagCharacter.Sprite = SpriteAtlasManager.Get(nextHero.Info.resource_portrait);
        sliderTagChrHp.Value = nextHero.HpRate;
    }

    public void UpdateCharacterIcon()
    {
        var party = Game.Current.Character;
        var left = party.GetSwitchCooltimeLeft();
        if (left == 0 != _taggable)
        {
            _taggable = !_taggable;
            anim_chrArrow.Play(_taggable ? "UI_commonBtn_Rot" : "UI_commonBtn_Rot_Stop");
            imgTagCharacter.Desaturation = _taggable ? 0 : 0.6f;
        }
        if ((int)MathF.Ceiling(left) is var seconds && seconds != _shownCooldown)
        {
            _shownCooldown = seconds;
            textTagCooltime.Value = seconds.ToString();
            textTagCooltime.Object.SetActive(seconds > 0);
        }
        sliderTagChrHp.Value = party.GetNextCharacter().HpRate;
        imgTagCooltime.FillAmount = party.TagCooltime > 0 ? left / party.TagCooltime : 0;
    }

    // ---- speech bubble

    public void UpdateChatBubble()
    {
        if (Game.Current is { IsGameEnd: true } or { CurPlayer.IsDead: true })
        {
            HideChatBubble();
            return;
        }
        if (_chatBubbleActive)
            return;
        _timer += Time.Delta;
        _coolTimer += Time.Delta;
        if (_timer <= FirstSpeechBubbleDelay)
            return;
        UpdateChatBubbleState();
        UpdateChatBubbleVisible();
    }

    public void UpdateChatBubbleState()
    {
        foreach (var row in bubbles)
            _prevBubbleCondition[row] = (_prevBubbleCondition.GetValueOrDefault(row).Latest, IsConditionSatisfied(row.condition, row.condition_value));
    }

    public static bool IsConditionSatisfied(ETagBubbleCondition condition, int value) => Game.Current is { } run && condition switch
    {
        ETagBubbleCondition.currentHp => run.CurPlayer.HpRate <= value.ToRate(),
        ETagBubbleCondition.cooltime => run.Character.CheckSwitchCooltimePassed(),
        ETagBubbleCondition.boss => run.LivingBoss is not null,
        _ => true,
    };

    /// <summary>Shows a speech bubble when its condition becomes true. Repeats it if <c>loop</c> is set.</summary>
    public void UpdateChatBubbleVisible()
    {
        foreach (var row in bubbles)
        {
            var (previous, latest) = _prevBubbleCondition[row];
            if (row.loop)
            {
                if (latest && _coolTimer > row.cool_time && CanShowSpeechBubble(row))
                    ShowChatbubble(row);
            }
            else if (latest && !previous)
            {
                ShowChatbubble(row);
                return;
            }
        }
    }

    /// <summary>The speech bubble for low health suggests switching heroes, so it is only shown if that is possible.</summary>
    private static bool CanShowSpeechBubble(TagBubbleInfo row) =>
        row.condition != ETagBubbleCondition.currentHp || Game.Current.Character.CheckSwitchCooltimePassed();

    public void ShowChatbubble(TagBubbleInfo row)
    {
        ShowChatbubble(LocalizationManager.GetLocalizedString(row.text.SelectRandom()!), row.duration);
        _coolTimer = 0;
    }

    /// <param name="isTutorial">Tutorial texts are shown in real time, so that a higher game speed doesn't shorten them.</param>
    public void ShowChatbubble(string text, float seconds, bool isTutorial = false)
    {
        StopCoroutine(_speechCoroutine);
        _speechCoroutine = StartCoroutine(Speak(text, seconds, isTutorial));
    }

    private IEnumerator Speak(string text, float seconds, bool isTutorial)
    {
        _chatBubbleActive = true;
        img_bubbleCharacter.Sprite = imgTagCharacter.Sprite;
        text_chatBubble.Value = text;
        anim_chatBubble.Play("IngameChr_start");
        yield return isTutorial ? FadeWhilePaused.WaitForVisibleTime(this, seconds) : Wait.Seconds(seconds);
        HideChatBubble();
    }

    private void HideChatBubble()
    {
        if (!_chatBubbleActive)
            return;
        StopCoroutine(_speechCoroutine);
        anim_chatBubble.Play("IngameChr_start_end");
        _chatBubbleActive = false;
    }

    private IEnumerator ShowTutorialText(float delay, string text, float seconds)
    {
        yield return Wait.Seconds(delay);
        ShowChatbubble(text, seconds, isTutorial: true);
    }

    public void OnClick_Lock() => ShowChatbubble(LocalizationManager.GetLocalizedString("ingame_guide_tagmatch_locked"), 2);
}

/// <summary>Animation of a hero switch, with the portraits of both heroes.</summary>
[ResourcePath("UI/Ingame/BossWarning/Canvas_TagMatch")]
public sealed class Canvas_TagMatch : TimedUiView
{
    public Image beforePortrait = null!;
    public Image afterPortrait = null!;

    public void Init(int before, int after)
    {
        beforePortrait.Sprite = SpriteAtlasManager.Get(Table.Character[before].resource_portrait);
        afterPortrait.Sprite = SpriteAtlasManager.Get(Table.Character[after].resource_portrait);
    }
}
