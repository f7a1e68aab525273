namespace HVT;

/// <summary>A stack of open views. When a view closes, the view below is shown again.</summary>
public sealed class UiNavigation
{
    private readonly List<UiView> _stack = [];

    public bool IsEmpty => _stack.Count == 0;

    public int Count => _stack.Count;

    public UiView? lastView => _stack.Count == 0 ? null : _stack[^1];

    /// <summary>Opens a view above the current view, which stays visible.</summary>
    public void Add(UiView view) => PushInternal(view, true);

    /// <summary>Opens a view and hides the current view.</summary>
    public void Change(UiView view) => PushInternal(view, false);

    public UiView? Pop(UiView view, bool onlyTargetView) => PopInternal(view, onlyTargetView);

    public UiView? PopLastView() => lastView is { } last ? PopInternal(last, true) : null;

    public void Clear()
    {
        while (lastView is { } top)
        {
            _stack.RemoveAt(_stack.Count - 1);
            Close(top);
        }
    }

    public void PushInternal(UiView view, bool maintainLastView)
    {
        if (!maintainLastView)
            lastView?.Hide();
        _stack.Add(view);
        view.Object.SetAsLastSibling();
        view.Show();
        view.curNavi = this;
    }

    /// <summary>Closes a view, optionally with all views above it. Returns the new topmost view.</summary>
    public UiView? PopInternal(UiView view, bool onlyTargetView)
    {
        if (_stack.Count == 0)
        {
            Close(view);
            return null;
        }
        if (onlyTargetView)
        {
            _stack.Remove(view);
            Close(view);
        }
        else
        {
            UiView? top = null;
            while (top != view && _stack.Count > 0)
            {
                top = _stack[^1];
                _stack.RemoveAt(_stack.Count - 1);
                Close(top);
            }
            if (top != view)
                Close(view); // not on the stack, so the loop hasn't closed it
        }
        if (lastView is { IsActive: false } next)
            next.Show();
        return lastView;
    }

    /// <summary>Removes a destroyed view from the stack, without showing the view below.</summary>
    internal void Remove(UiView view) => _stack.RemoveAll(it => it == view);

    private void Close(UiView view)
    {
        if (!view.IsAlive() || _stack.Contains(view)) // a view that was opened twice stays open until it has been closed twice
            return;
        view.Hide();
        view.curNavi = null;
    }
}
