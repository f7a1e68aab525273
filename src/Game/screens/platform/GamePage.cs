namespace HVT;

/// <summary>Pages in the game's own window, over everything else.</summary>
public sealed class GamePage : PageReader
{
    private Canvas_PageView? _window;

    public override void Show(float seconds)
    {
        _window = PhoneScreens.Open<Canvas_PageView>();
        _window.Clear();
        _window.btn_close.ClearClicks();
        _window.btn_close.AddClick(GoBack);
        if (Page is { } page)
            Draw(page, "");
    }

    public override void Close()
    {
        base.Close();
        if (_window is { } window)
            UiManager.Pop(window, true);
        _window = null;
    }

    protected override void Draw(PageText page, string anchor) => _window?.Draw(page, anchor, Follow, Send);
}
