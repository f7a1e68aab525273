using Emberwatch.Engine;

namespace HVT;

/// <summary>The lobby: puts up its bars and screens, and leads a player who comes home from a battle to the right one.</summary>
public sealed partial class OutgameManager : SingletonMono<OutgameManager>
{
    private const int FirstStage = 41001;

    public static void Register() =>
        Scenes.Register(nameof(ESceneName.Outgame), static () => new SceneObject(nameof(OutgameManager)).Add<OutgameManager>());

    protected override void OnStart() => Init().Forget();

    private async Task Init()
    {
        await Async.Until(static () => GameManager.Instance.Initialized);
        UiManager.Show<Canvas_World>();
        UiManager.Show<Canvas_Top>();
        UiManager.Show<Canvas_Bottom>();
        UiManager.Get<Canvas_World>().SetStage(Preferences.GetInt("world_lastStage", FirstStage));
        UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.World);
        SceneFadeController.FadeIn(0).Forget();
    }
}
