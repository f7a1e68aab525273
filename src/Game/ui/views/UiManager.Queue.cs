using System.Collections;

namespace HVT;

/// <summary>What a queued view is set up with when its turn comes.</summary>
public interface IQueueableViewData;

/// <summary>Something that can wait for its turn to be shown.</summary>
public interface IQueueableView
{
    bool IsActive { get; }

    void Setup(IQueueableViewData? data);
}

/// <summary>A place in the queue. Data and <see cref="Disabled"/> are read when the turn comes, so both may still change until then.</summary>
public sealed class ViewEnqueueRequest
{
    public IQueueableView QueueableView = null!;
    public IQueueableViewData? SetupData;

    public bool Disabled { get; set; }
}

/// <summary>
/// What opens by itself comes one after another: never while somebody waits for an answer or a fight begins, and a view
/// that is asked for again only when it has closed.
/// </summary>
public sealed partial class UiManager
{
    private const float Between = 0.15f; // seconds in which it gets dark between two showings of one view, and light again

    private readonly Queue<ViewEnqueueRequest> _requestQueue = new();
    private bool _isDequeueing;

    public bool DequeuePause { get; set; }

    /// <summary>Something has its turn, or waits for it.</summary>
    public bool HasQueued => _isDequeueing;

    public void Enqueue(ViewEnqueueRequest request)
    {
        _requestQueue.Enqueue(request);
        if (!_isDequeueing)
            StartRoutine(DequeueViewsCo());
    }

    public ViewEnqueueRequest Enqueue<T>(IQueueableViewData? data) where T : UiView, IQueueableView
    {
        var request = new ViewEnqueueRequest { QueueableView = Get<T>(), SetupData = data };
        Enqueue(request);
        return request;
    }

    /// <summary>Whoever closes a view before its turn has come will not be there to close it afterwards.</summary>
    private void ForgetWaiting(UiView view)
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
        var isLeaving = false;
        while (_requestQueue.TryPeek(out var request))
        {
            var wasLeaving = isLeaving;
            isLeaving = !request.Disabled && request.QueueableView is UiView { State: EUiState.Disappearing };
            if (isLeaving && !wasLeaving)
                KeepDark();
            if (!request.Disabled && (isLeaving || GameManager.Instance.IsOccupied || IsOpen(request.QueueableView)))
            {
                yield return null;
                continue;
            }
            _requestQueue.Dequeue();
            if (request.Disabled || !TryPresent(request))
                continue;
            while (IsOpen(request.QueueableView))
                yield return null;
        }
        _isDequeueing = false;
    }

    /// <summary>The lobby doesn't flash up while a view closes only to open again.</summary>
    private static void KeepDark()
    {
        var dark = Template.Create("UI/Ingame/Dark", SceneRoot.safeArea).Get<UiGroup>()!;
        Tween.Value(0, 1, alpha => dark.Alpha = alpha).In(Between).Repeat(2, yoyo: true).On(dark.Object).RealTime().Then(dark.Object.Destroy);
    }

    /// <summary>One view that can't be filled must not hold up those behind it.</summary>
    private static bool TryPresent(ViewEnqueueRequest request)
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
            if (request.QueueableView is UiView { IsActive: true } half && half.Alive())
                Pop(half, true);
            return false;
        }
    }

    private static bool IsOpen(IQueueableView view) => view is Component component ? component.Alive() && view.IsActive : view.IsActive;
}
