using System.Collections;

namespace Qel.Common;

/// <summary>Shows the server's responses as popups and toasts.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class SamplePopupManager : Component
{
    public SamplePopupMessage _PopupMessage = null!;
    public SampleToastMessage _ToastMessage = null!;

    public void Init()
    {
        _PopupMessage.Init();
        _ToastMessage.Init();
    }

    public void ShowPopup(string message, string title) => _PopupMessage.Show(message, title);

    public void ShowToast(string message) => _ToastMessage.Show(message);
}

[RequireComponent(typeof(UiRect))]
public sealed class SamplePopupMessage : Component
{
    public Text Title = null!, Message = null!;
    public Button Btn_Close = null!;
    public ScrollView scroll = null!;

    public void Init()
    {
        Close();
        (Title.Value, Message.Value) = ("", "");
        Btn_Close.ClearClickHandlers();
        Btn_Close.AddClickHandler(Close);
    }

    public void Show(string message, string title)
    {
        (Title.Value, Message.Value) = (title, message);
        Object.SetActive(true);
        Layout.RebuildNow(Object);
        scroll.NormalizedPosition = new(0, 1);
    }

    public void Close() => Object.SetActive(false);
}

[RequireComponent(typeof(UiRect))]
public sealed class SampleToastMessage : Component
{
    private const float Duration = 2;

    public Text Message = null!;

    public void Init()
    {
        Message.Value = "";
        Object.SetActive(false);
    }

    public void Show(string message)
    {
        Message.Value = message;
        Object.SetActive(true);
        StartCoroutine(Hide());
    }

    private IEnumerator Hide()
    {
        yield return Wait.Seconds(Duration);
        Object.SetActive(false);
    }
}
