using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Server.Calls;
using Vey.Engine;
using Vey.Engine.Tarn;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>
/// Base class for tests with the real local services. It simulates the player's input on web pages and in system dialogs, and
/// checks that no secrets get into logs or files.
/// </summary>
public abstract class Phone : DeviceScreens, IDisposable
{
    private readonly PlayerFolder _folder = new();
    private readonly Secrets _secrets;

    /// <param name="clock">The clock of the game and of the services.</param>
    protected Phone(TimeProvider? clock = null)
    {
        ServerTime.Clock = clock ?? TimeProvider.System;
        Project.MountContent();
        _secrets = new Secrets(_folder.Path);
        Current = this;
        PageView.Create = () => new ReadPage(this);
        LocalServices.Adjust = options => options with
        {
            Notice = () => Notice,
            PaysLater = _ => PaysLater,
            Refuse = method => Refuse?.Invoke(method),
            Trouble = path =>
            {
                Asked(path);
                return Trouble?.Invoke(path);
            },
            AtStep = Step,
            Answering = (path, answer) =>
            {
                _secrets.Learn(answer);
                Answered(path, answer);
            },
        };
        SwitchOn();
    }

    protected string Folder => _folder.Path;

    protected Server.Platform.MaintenanceNotice? Notice { get; set; }

    protected Func<string, Server.Platform.Trouble?>? Trouble { get; set; }

    /// <summary>Simulated errors of the game server, by method.</summary>
    protected Func<string, Refusal?>? Refuse { get; set; }

    protected bool PaysLater { get; set; }

    /// <summary>The account that the player picks; null to cancel.</summary>
    protected string? Chosen { get; set; } = "Rowan";

    protected bool Buys { get; set; } = true;

    /// <summary>
    /// Texts of the links and buttons that the player clicks on web pages; "back" goes back. Checkboxes to tick come before their
    /// button.
    /// </summary>
    protected Queue<string> Taps { get; } = [];

    /// <summary>Titles of the pages shown so far.</summary>
    protected List<string> Read { get; } = [];

    public override Task<bool> BuyAsync(StoreProduct product) => Task.FromResult(Buys);

    public override Task<ProviderAccount?> PickAccountAsync(IReadOnlyList<ProviderAccount> accounts) =>
        Task.FromResult(accounts.FirstOrDefault(account => account.Name == Chosen));

    /// <summary>Called before the platform services handle a request.</summary>
    protected virtual void Asked(string path) { }

    /// <summary>Called when a request was handled, but its response isn't sent yet.</summary>
    protected virtual void Answered(string path, string answer) { }

    /// <summary>Called at each step of a call to the game server.</summary>
    protected virtual void Step(string method, CallStep step) { }

    /// <summary>Adds secrets that must not be found in logs or files.</summary>
    protected void Know(params string[] secrets) => _secrets.Learn(secrets);

    /// <summary>Restarts the game with the files on disk, up to the initialization of the platform SDK.</summary>
    protected static void SwitchOn()
    {
        Machine.OpenGame();
        VeyLogger.LogLevel = VeyLogger.Level.Any;
        Assert.True(Finish(TarnSdk.InitAsync()));
    }

    protected static T Finish<T>(Task<T> task) => HeadlessHost.Finish(task);

    protected static void Finish(Task task) => HeadlessHost.Finish(task);

    public virtual void Dispose()
    {
        Machine.CloseGame();
        TarnSdk.Reload();
        LocalServices.Adjust = null;
        ServerTime.Clock = TimeProvider.System;
        WholeGame.TakeApart();
        _secrets.AssertKept();
        _folder.Dispose();
        GC.SuppressFinalize(this);
    }

    private sealed class ReadPage(Phone phone) : PageReader
    {
        private readonly List<(string, string)> _ticked = [];

        public override void Show(float seconds) { }

        protected override void Draw(PageText page, string anchor)
        {
            phone.Read.Add(anchor.Length > 0 ? $"{page.Title}, {anchor}" : page.Title);
            while (phone.Taps.TryDequeue(out var words))
            {
                if (words == "back")
                {
                    MainThread.Post(GoBack);
                    return;
                }
                var block = page.Blocks.First(block => block.Element is PageElement.Link or PageElement.Check or PageElement.Submit && block.Text == words);
                if (block.Element == PageElement.Check)
                {
                    _ticked.Add((block.Name, block.Value));
                    continue;
                }
                MainThread.Post(block.Element == PageElement.Submit ? () => Send(_ticked) : () => Follow(block.Target));
                return;
            }
        }
    }
}
