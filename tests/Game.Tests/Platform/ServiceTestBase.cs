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
public abstract class ServiceTestBase : SystemDialogs, IDisposable
{
    private readonly TemporaryPlayerFolder _folder = new();
    private readonly SecretLeakDetector _leakDetector;

    /// <param name="clock">The clock of the game and of the services.</param>
    protected ServiceTestBase(TimeProvider? clock = null)
    {
        ServerTime.Clock = clock ?? TimeProvider.System;
        GameContent.MountContent();
        _leakDetector = new SecretLeakDetector(_folder.Path);
        Current = this;
        WebPageView.Create = () => new ScriptedBrowser(this);
        LocalServices.ConfigureOptions = options => options with
        {
            GetMaintenance = () => Maintenance,
            IsPaymentDeferred = _ => IsPaymentDeferred,
            FindSimulatedCallError = method => ServerFailure?.Invoke(method),
            FindSimulatedPlatformFailure = path =>
            {
                OnRequest(path);
                return PlatformFailure?.Invoke(path);
            },
            OnCallStep = OnServerStep,
            OnPlatformResponse = (path, answer) =>
            {
                _leakDetector.Add(answer);
                OnResponse(path, answer);
            },
        };
        RestartSdk();
    }

    protected string Folder => _folder.Path;

    protected Server.Platform.MaintenanceNotice? Maintenance { get; set; }

    protected Func<string, Server.Platform.SimulatedFailure?>? PlatformFailure { get; set; }

    /// <summary>Simulated errors of the game server, by method.</summary>
    protected Func<string, CallException?>? ServerFailure { get; set; }

    protected bool IsPaymentDeferred { get; set; }

    /// <summary>The account that the player picks; null to cancel.</summary>
    protected string? ChosenAccount { get; set; } = "Rowan";

    protected bool ConfirmsPurchases { get; set; } = true;

    /// <summary>
    /// Texts of the links and buttons that the player clicks on web pages; "back" goes back. Checkboxes to tick come before their
    /// button.
    /// </summary>
    protected Queue<string> PageInput { get; } = [];

    /// <summary>Titles of the pages shown so far.</summary>
    protected List<string> ShownPages { get; } = [];

    public override Task<bool> ConfirmPurchaseAsync(StoreProduct product) => Task.FromResult(ConfirmsPurchases);

    public override Task<ProviderAccount?> PickAccountAsync(IReadOnlyList<ProviderAccount> accounts) =>
        Task.FromResult(accounts.FirstOrDefault(account => account.Name == ChosenAccount));

    /// <summary>Called before the platform services handle a request.</summary>
    protected virtual void OnRequest(string path) { }

    /// <summary>Called when a request was handled, but its response isn't sent yet.</summary>
    protected virtual void OnResponse(string path, string response) { }

    /// <summary>Called at each step of a call to the game server.</summary>
    protected virtual void OnServerStep(string method, CallStep step) { }

    /// <summary>Adds secrets that must not be found in logs or files.</summary>
    protected void AddSecrets(params string[] secrets) => _leakDetector.Add(secrets);

    /// <summary>Restarts the game with the files on disk, up to the initialization of the platform SDK.</summary>
    protected static void RestartSdk()
    {
        GameProcess.Start();
        VeyLogger.LogLevel = VeyLogger.Level.Any;
        Assert.True(Finish(TarnSdk.InitAsync()));
    }

    protected static T Finish<T>(Task<T> task) => HeadlessHost.RunUntilCompleted(task);

    protected static void Finish(Task task) => HeadlessHost.RunUntilCompleted(task);

    public virtual void Dispose()
    {
        GameProcess.Stop();
        CompositionRoot.Reset();
        _leakDetector.AssertNoLeaks();
        _folder.Dispose();
        GC.SuppressFinalize(this);
    }

    private sealed class ScriptedBrowser(ServiceTestBase test) : WebPageBrowser
    {
        private readonly List<(string, string)> _checkedFields = [];

        public override void Show(float seconds) { }

        protected override void DisplayPage(WebPage page, string anchor)
        {
            test.ShownPages.Add(anchor.Length > 0 ? $"{page.Title}, {anchor}" : page.Title);
            while (test.PageInput.TryDequeue(out var input))
            {
                if (input == "back")
                {
                    MainThread.Post(GoBack);
                    return;
                }
                var block = page.Blocks.First(block => block.Element is PageElement.Link or PageElement.Checkbox or PageElement.SubmitButton && block.Text == input);
                if (block.Element == PageElement.Checkbox)
                {
                    _checkedFields.Add((block.Name, block.Value));
                    continue;
                }
                MainThread.Post(block.Element == PageElement.SubmitButton ? () => SubmitForm(_checkedFields) : () => FollowLink(block.Target));
                return;
            }
        }
    }
}
