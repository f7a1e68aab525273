using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

/// <summary>A whole battle without a window or a screen, as fast as the machine can.</summary>
public sealed class Field : IDisposable
{
    private readonly PlayerFolder _folder = new();

    public Field(int seed = 1, int stage = 41001)
    {
        Project.Load();
        HeadlessHost.Begin();
        IngameScene.Register();
        Scenes.Register("Outgame", static () => { });
        GameManager.DestroyInstance();
        ServerManager.Server = new MemoryServer();
        HeadlessHost.Finish(GameManager.Instance.Initialize());
        HeadlessHost.Begin(); // that took as many frames as the machine liked; from here on equal seeds give equal battles
        GlobalRandom.Seed(seed);
        Start(new GameInitData { StageKey = stage, CharacterKeys = [30001, 30002] });
    }

    public LogCatcher Errors { get; } = new();

    public HVT.Game Game => HVT.Game.Current;

    public PC Hero => Game.CurPlayer;

    /// <summary>Loads the scene and waits until the run is stepped.</summary>
    public void Start(GameInitData data)
    {
        IngameManager.s_startData = data;
        HeadlessHost.Finish(GameManager.Instance.ChangeScene(ESceneName.Ingame));
        Assert.True(HeadlessHost.RunUntil(() => IngameManager.Instance.Initialized, 5), string.Join('\n', Errors.Lines));
    }

    public void Dispose()
    {
        GameManager.DestroyInstance();
        HeadlessHost.Begin();
        Errors.Dispose();
        IngameManager.s_startData = null;
        IngamePlayer.DbContext = null;
        HVT.Game.Current = null!;
        _folder.Dispose();
    }
}
