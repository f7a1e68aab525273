using Google.Protobuf;

namespace Qel.Network;

/// <summary>
/// Base class for gRPC clients of a game server. Adds headers and deadlines, retries if the server is unreachable, and
/// passes other errors to the error handler.
/// </summary>
/// <typeparam name="T">The derived client, of which there is one instance.</typeparam>
public abstract partial class ApiBase<T> : Component where T : ApiBase<T>, new()
{
    private static readonly ApiCallOption defaultCallOption = new();
    private static T? _instance;
    private static bool _initialize;

    private CancellationTokenSource _sessionCancellation = new();
    private IApiErrorHandler? _defaultHandler;
    private string? _authToken;
    private string? _masterVersion;
    private SuccessStream? _onApiSuccessSubject;

    /// <summary>Raised when a call has succeeded, with its request, response and server time.</summary>
    public event Action<(IMessage Request, IMessage Response, long ServerTime)>? onSuccess;

    /// <summary>Raised once when a call starts.</summary>
    public event Action? onWillExecute;

    /// <summary>Raised once when a call ends, successfully or not.</summary>
    public event Action? onDidComplete;

    /// <summary>Raised before each attempt of a call.</summary>
    public event Action? onStartApi;

    /// <summary>Raised after each attempt of a call, successful or not.</summary>
    public event Action? onEndApi;

    public static T Instance
    {
        get
        {
            if (_initialize)
                return _instance!;
            var sceneObject = new SceneObject("API");
            _instance = sceneObject.Add<T>();
            Scenes.Persist(sceneObject);
            _initialize = true;
            _instance.Initialize();
            return _instance;
        }
    }

    public static bool HasInstance => _initialize;

    /// <summary><see cref="onSuccess"/> as an observable.</summary>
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
    /// Aborts all calls when the game returns to the title. Queued calls are no longer sent. Running calls may still
    /// reach the server, but their errors aren't shown.
    /// </summary>
    public static void EndSession()
    {
        if (!_initialize)
            return;
        var previousSession = Instance._sessionCancellation;
        Instance._sessionCancellation = new CancellationTokenSource();
        previousSession.Cancel();
    }

    public static void SetAuthToken(string? authToken) => Instance._authToken = authToken;

    public static string? GetAuthToken() => Instance._authToken;

    public static void SetMasterVersion(string? masterVersion) => Instance._masterVersion = masterVersion;

    public static string? GetMasterVersion() => Instance._masterVersion;

    protected virtual void Initialize() { }

    /// <summary>Canceled when the game returns to the title.</summary>
    protected CancellationToken SessionCancellationToken => _sessionCancellation.Token;

    protected static void ThrowIfSessionEnded(CancellationToken sessionCt)
    {
        if (sessionCt.IsCancellationRequested)
            throw new ApiAbortException("Call canceled: the game has returned to the title.");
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

        private sealed class Subscription(Action unsubscribe) : IDisposable
        {
            public void Dispose() => unsubscribe();
        }
    }
}
