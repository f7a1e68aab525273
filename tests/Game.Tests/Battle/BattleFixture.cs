using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

/// <summary>Runs a whole battle without window and UI, as fast as the machine can.</summary>
public sealed class BattleFixture : IDisposable
{
    private readonly TemporaryPlayerFolder _folder = new();

    public BattleFixture(int seed = 1, int stage = 41001)
    {
        GameContent.Load();
        HeadlessHost.Reset();
        IngameScene.Register();
        Scenes.Register("Outgame", static () => { });
        ServerManager.Server = new InMemoryServer();
        HeadlessHost.RunUntilCompleted(GameManager.Instance.Initialize());
        // Resets the frame count, which varies after loading, so that equal seeds give equal battles.
        HeadlessHost.Reset();
        GlobalRandom.Seed(seed);
        Start(new GameInitData { StageKey = stage, CharacterKeys = [30001, 30002] });
    }

    public LogRecorder Errors { get; } = new();

    public HVT.Game Game => HVT.Game.Current;

    public PC Hero => Game.CurPlayer;

    /// <summary>Loads the battle scene and waits until the battle has started.</summary>
    public void Start(GameInitData data)
    {
        IngameManager.s_startData = data;
        HeadlessHost.RunUntilCompleted(GameManager.Instance.ChangeScene(ESceneName.Ingame));
        Assert.True(HeadlessHost.RunUntil(() => IngameManager.Instance.Initialized, 5), string.Join('\n', Errors.Lines));
    }

    public void Dispose()
    {
        HeadlessHost.Reset();
        CompositionRoot.Reset();
        Errors.Dispose();
        _folder.Dispose();
    }
}
