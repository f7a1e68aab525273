using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>
/// Base class that logs in a new player, with the game's real tables, a server in memory and a clock that the test sets.
/// </summary>
public abstract class PlayerTestBase : IDisposable
{
    protected const int Gold = 100001, Gem = 100002, Energy = 100003, Exp = 100012;

    private readonly TemporaryPlayerFolder _folder = new();
    private readonly LogRecorder _log = new();

    protected PlayerTestBase()
    {
        GameContent.Load();
        HeadlessHost.Reset();
        GlobalRandom.Seed(1);
        ServerTime.Clock = Clock;
        Server = new FaultyServer(ServerData);
        ServerManager.Server = Server;
        Player.SetDefaultErrorHandler(error =>
        {
            Errors.Add(error);
            return true;
        });
        LogIn();
        Server.Calls.Clear();
    }

    protected ManualClock Clock { get; } = new(new DateTimeOffset(2026, 3, 4, 12, 0, 0, TimeSpan.Zero)); // a Wednesday

    protected InMemoryServer ServerData { get; } = new();

    protected FaultyServer Server { get; }

    /// <summary>Errors of rejected player actions.</summary>
    protected List<EPlayerError> Errors { get; } = [];

    protected IReadOnlyList<string> LogLines => _log.Lines;

    protected static GameContentDbContext Save => Player.DbContext;

    /// <summary>Loads the player again, as after a restart of the game.</summary>
    protected static void LogIn() => Assert.True(Finish(Player.LoadServerData()));

    protected static T Finish<T>(Task<T> task) => HeadlessHost.RunUntilCompleted(task);

    protected static void Finish(Task task) => HeadlessHost.RunUntilCompleted(task);

    protected static long GetBalance(int currency) => Player.Currency.Get(currency);

    protected static void AddCurrency(int currency, long amount) => Player.Currency.Add(new ItemData(currency, amount));

    /// <summary>Claims today's calendar rewards. Otherwise the calendars would open automatically in the lobby.</summary>
    protected static void ClaimCalendarRewards() =>
        Save.Attendance.Entity.lastRewardDate = Save.WelcomeAttendance.Entity.lastRewardDate = ServerTime.UtcNow;

    public virtual void Dispose()
    {
        CompositionRoot.Reset();
        HeadlessHost.Reset();
        _log.Dispose();
        _folder.Dispose();
        GC.SuppressFinalize(this);
    }
}
