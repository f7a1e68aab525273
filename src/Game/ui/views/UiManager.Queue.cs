using System.Collections;

namespace HVT;

/// <summary>Data that a queued view receives when it is shown.</summary>
public interface IQueueableViewData;

/// <summary>A view or animation that can be queued, to be shown later.</summary>
public interface IQueueableView
{
    bool IsActive { get; }

    void Setup(IQueueableViewData? data);
}

/// <summary>
/// An entry in the queue of views. Its properties are only read when the view is shown, so they can change until then.
/// </summary>
public sealed class ViewEnqueueRequest
{
    public IQueueableView QueueableView = null!;
    public IQueueableViewData? SetupData;

    public bool Disabled { get; set; }
}

/// <summary>
/// Queue of views that open automatically, one after another. Waits while the game is waiting for a response or starting a
/// battle, and while the next view is still open.
/// </summary>
public sealed partial class UiManager
{
    private const float ReopenFadeSeconds = 0.15f; // duration of each fade (to dark and back) while a view closes and reopens

    private readonly Queue<ViewEnqueueRequest> _requestQueue = new();
    private bool _isDequeueing;

    public bool DequeuePause { get; set; }

    /// <summary>Whether a view from the queue is open, or waiting to be shown.</summary>
    public bool HasQueuedViews => _isDequeueing;

    public void Enqueue(ViewEnqueueRequest request)
    {
        _requestQueue.Enqueue(request);
        if (!_isDequeueing)
            StartCoroutine(DequeueViewsCo());
    }

    public ViewEnqueueRequest Enqueue<T>(IQueueableViewData? data) where T : UiView, IQueueableView
    {
        var request = new ViewEnqueueRequest { QueueableView = Get<T>(), SetupData = data };
        Enqueue(request);
        return request;
    }

    /// <summary>
    /// Skips a view that was closed while it was still waiting in the queue. Otherwise, it would open later and stay open.
    /// </summary>
    private void CancelQueuedView(UiView view)
    {
        foreach (var request in _requestQueue)
            if (request.QueueableView == view && !request.Disabled)
            {
                request.Disabled = true;
                return;
            }
    }

    private IEnumerator DequeueViewsCo()
    {
        _isDequeueing = true;
        var isClosing = false;
        while (_requestQueue.TryPeek(out var request))
        {
            var wasClosing = isClosing;
            isClosing = !request.Disabled && request.QueueableView is UiView { State: EUiState.Disappearing };
            if (isClosing && !wasClosing)
                DarkenWhileReopening();
            if (!request.Disabled && (isClosing || GameManager.Instance.IsBusy || IsOpen(request.QueueableView)))
            {
                yield return null;
                continue;
            }
            _requestQueue.Dequeue();
            if (request.Disabled || !TryShowQueuedView(request))
                continue;
            while (IsOpen(request.QueueableView))
                yield return null;
        }
        _isDequeueing = false;
    }

    /// <summary>Darkens the screen while a view closes and reopens, so that the lobby doesn't flash up in between.</summary>
    private static void DarkenWhileReopening()
    {
        var backdrop = Template.Create("UI/Ingame/Dark", SceneRoot.safeArea).Get<UiGroup>()!;
        Tween.Value(0, 1, alpha => backdrop.Alpha = alpha).WithDuration(ReopenFadeSeconds).Repeat(2, yoyo: true).BindTo(backdrop.Object).IgnoreTimeScale().OnComplete(backdrop.Object.Destroy);
    }

    /// <summary>Shows the view of a queue entry. Logs exceptions, so that a faulty view doesn't block the queue.</summary>
    private static bool TryShowQueuedView(ViewEnqueueRequest request)
    {
        try
        {
            if (request.QueueableView is UiView view)
                Add(view);
            else if (request.QueueableView is Component component)
                component.Object.SetActive(true);
            request.QueueableView.Setup(request.SetupData);
            return true;
        }
        catch (Exception error)
        {
            Log.Error("UiManager", error);
            if (request.QueueableView is UiView { IsActive: true } brokenView && brokenView.IsAlive())
                Pop(brokenView, true);
            return false;
        }
    }

    private static bool IsOpen(IQueueableView view) => view is Component component ? component.IsAlive() && view.IsActive : view.IsActive;
}
