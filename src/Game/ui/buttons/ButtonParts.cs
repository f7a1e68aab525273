namespace HVT;

/// <summary>A button and its label.</summary>
public sealed class DefaultButton : Component
{
    public Button btn = null!;
    public Text text = null!;
}

/// <summary>A button with a label, for pop-ups.</summary>
public class PopupButton : ButtonBase
{
    public Text text = null!;

    public void SetString(string txt) => text.Value = txt;
}

/// <summary>A button that shows a price.</summary>
public sealed class PopupButton_Currency : PopupButton
{
    public CurrencyUi currency = null!;

    public void SetCurrency(int key, long amount) => currency.Setup(key, amount);
}

/// <summary>Activates one group of objects while the button is enabled, and another while it is disabled.</summary>
public sealed class ButtonControl_Object : Component
{
    public List<SceneObject> obj_enabale = [];
    public List<SceneObject> obj_disable = [];

    private ButtonBase _targetButton = null!;

    protected override void OnCreate()
    {
        _targetButton = Object.Get<ButtonBase>()!;
        _targetButton.onEnableStateChanged += UpdateObjects;
        UpdateObjects();
    }

    private void UpdateObjects()
    {
        foreach (var it in obj_enabale)
            it.SetActive(_targetButton.Enable);
        foreach (var it in obj_disable)
            it.SetActive(!_targetButton.Enable);
    }
}

/// <summary>Closes a view when the button is clicked, in addition to the button's other click handlers.</summary>
public sealed class CloseUiViewButton : Component
{
    public UiView? parentView;
    public Button button = null!;

    protected override void OnCreate()
    {
        if (parentView is { } view)
            button.AddClickHandler(() => UiManager.Pop(view, true));
    }
}
