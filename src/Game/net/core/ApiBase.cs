using Google.Protobuf;

namespace Qel.Network;

/// <summary>
/// The engine that runs every call to the game server: it adds the headers, gives each attempt its deadline, repeats
/// what only stumbled, and asks the error handler about the rest.
/// </summary>
/// <typeparam name="T">The client that derives from it, of which there is one.</typeparam>
public abstract partial class ApiBase<T> : Component where T : ApiBase<T>, new()
{
    private static readonly ApiCallOption defaultCallOption = new();
    private static T? _instance;
    private static bool _initialize;

    private CancellationTokenSource _session = new();
    private IApiErrorHandler? _defaultHandler;
    private string? _authToken;
    private string? _masterVersion;
    private SuccessStream? _onApiSuccessSubject;

    /// <summary>Raised after a successful attempt with request, response and the server's clock.</summary>
    public event Action<(IMessage Request, IMessage Response, long ServerTime)>? onSuccess;

    /// <summary>Once when a call begins.</summary>
    public event Action? onWillExecute;

    /// <summary>Once when a call ends, however it ends.</summary>
    public event Action? onDidComplete;

    /// <summary>Before each attempt.</summary>
    public event Action? onStartApi;

    /// <summary>After each attempt, however it ends.</summary>
    public event Action? onEndApi;

    public static T Instance
    {
        get
        {
            if (_initialize)
                return _instance!;
            var home = new SceneObject("API");
            _instance = home.Add<T>();
            Scenes.Persist(home);
            _initialize = true;
            _instance.Initialize();
            return _instance;
        }
    }

    public static bool HasInstance => _initialize;

    /// <summary>Successful attempts as a stream.</summary>
    public static IObservable<(IMessage Request, IMessage Response, long ServerTime)> ObservableApiSuccess
    {
        get
        {
            var api = Instance;
            if (api._onApiSuccessSubject is null)
            {
                api._onApiSuccessSubject = new SuccessStream();
                api.onSuccess += api._onApiSuccessSubject.Push;
            }
            return api._onApiSuccessSubject;
        }
    }

    public static void SetDefaultErrorHandler(IApiErrorHandler? errorHandler) => Instance._defaultHandler = errorHandler;

    /// <summary>
    /// The game goes back to its title. Calls that still wait end unsent, and none that fails from now on tells the player;
    /// one under way may still arrive.
    /// </summary>
    public static void EndSession()
    {
        if (!_initialize)
            return;
        var old = Instance._session;
        Instance._session = new CancellationTokenSource();
        old.Cancel();
    }

    public static void SetAuthToken(string? authToken) => Instance._authToken = authToken;

    public static string? GetAuthToken() => Instance._authToken;

    public static void SetMasterVersion(string? masterVersion) => Instance._masterVersion = masterVersion;

    public static string? GetMasterVersion() => Instance._masterVersion;

    protected virtual void Initialize() { }

    /// <summary>Calls made since the last return to the title.</summary>
    protected CancellationToken Session => _session.Token;

    protected static void EndWithSession(CancellationToken session)
    {
        if (session.IsCancellationRequested)
            throw new ApiAbortException("The game has gone back to its title.");
    }

    protected override void OnDestroy()
    {
        if (!ReferenceEquals(_instance, this))
            return;
        Disconnect();
        _instance = null;
        _initialize = false;
    }

    private sealed class SuccessStream : IObservable<(IMessage Request, IMessage Response, long ServerTime)>
    {
        private readonly List<IObserver<(IMessage, IMessage, long)>> _observers = [];

        public void Push((IMessage, IMessage, long) success)
        {
            foreach (var observer in _observers.ToArray())
                observer.OnNext(success);
        }

        public IDisposable Subscribe(IObserver<(IMessage Request, IMessage Response, long ServerTime)> observer)
        {
            _observers.Add(observer);
            return new Subscription(() => _observers.Remove(observer));
        }

        private sealed class Subscription(Action end) : IDisposable
        {
            public void Dispose() => end();
        }
    }
}
