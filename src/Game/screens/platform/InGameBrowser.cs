using System.Numerics;
using Vey.Engine.Tarn.Service;

namespace HVT;

/// <summary>Displays pages in a <see cref="Canvas_PageView"/>, above everything else.</summary>
public sealed class InGameBrowser : WebPageBrowser
{
    private Canvas_PageView? _window;

    protected override float ScrollPosition
    {
        get => _window?.scroll.Offset.Y ?? 0;
        set => _window?.scroll.Offset = new Vector2(0, value);
    }

    /// <param name="page">A URL, or the name of one of the game's pages, such as "chances.html#supply".</param>
    public static void Open(string page) =>
        QelHelper.OpenPage(() => PlatformPage.ShowAsync("Page", new Uri(new Uri(PlatformSettings.DefaultHost + "/api/mobile/global/"), page).AbsoluteUri));

    public override void Show(float animationSeconds)
    {
        _window = SimulatedSystemDialogs.Open<Canvas_PageView>();
        _window.Clear();
        _window.Closed = () => ShouldClose?.Invoke();
        _window.btn_close.ClearClickHandlers();
        _window.btn_close.AddClickHandler(GoBack);
        if (Page is { } page)
            DisplayPage(page, "");
    }

    public override void Close()
    {
        base.Close();
        if (_window is { } window)
            UiManager.Pop(window, true);
        _window = null;
    }

    protected override void DisplayPage(WebPage page, string anchor) => _window?.ShowPage(page, anchor, FollowLink, SubmitForm);
}
