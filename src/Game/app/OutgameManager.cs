using Emberwatch.Engine;

namespace HVT;

/// <summary>The lobby: puts up its bars and screens, and leads a player who comes home from a battle to the right one.</summary>
public sealed partial class OutgameManager : SingletonMono<OutgameManager>
{
    private const int FirstStage = 41001;

    public static void Register()
    {
        Scenes.Register(nameof(ESceneName.Outgame), static () => new SceneObject(nameof(OutgameManager)).Add<OutgameManager>());
        UiServices.ShowSlotItemDesc = ShowSlotItemDesc;
        UiServices.DoCurrencyAnim = static (key, start) => GetInstanceOrNull()?.DoCurrencyAnim(key, start);
        UiServices.TopBar = static () => GetInstanceOrNull() is null ? null : UiManager.Get<Canvas_Top>();
    }

    protected override void OnStart() => Init().Forget();

    protected override void OnEnable()
    {
        var events = UiEventManager<UiEvent>.Instance;
        events.Register(this, UiEvent.LevelUp, OnPlayerLevelUp);
        events.Register(this, UiEvent.UpdateExp, OnPlayerExpChanged);
        events.Register(this, UiEvent.UnlockChanged, OnUnlockChanged);
        UiManager.onUiChanged += OnUiChanged;
    }

    protected override void OnDisable()
    {
        UiEventManager<UiEvent>.Instance.Unregister(this);
        UiManager.onUiChanged -= OnUiChanged;
    }

    private async Task Init()
    {
        await Async.Until(static () => GameManager.Instance.IsInitialized);
        UiManager.Show<Canvas_World>();
        UiManager.Show<Canvas_Top>();
        UiManager.Show<Canvas_Bottom>();
        UiManager.Get<Canvas_World>().SetStage(Preferences.GetInt("world_lastStage", FirstStage));
        UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.World);
        SceneFadeController.FadeIn(0).Forget();
    }
}
