using System.Collections;
using System.Numerics;
using Bramwick.Sounds;

namespace HVT;

/// <summary>Settings shared by all buttons, from the template "ButtonSettings".</summary>
public sealed class ButtonSetting : Component
{
    public Curve clickScaleCurve = new((0, 1));
    public SoundData? clickSound;
}

/// <summary>
/// A button with a click sound and an optional scale animation. By default, disabling it only changes its look: clicks
/// still arrive, so that the game can explain why the button doesn't work.
/// </summary>
[RequireComponent(typeof(Button))]
public class ButtonBase : Component, IPointerDown, IPointerUp
{
    public sealed class DefaultSettings
    {
        public bool useDefaultSound = true;

        /// <summary>This button's click sound; by default, the sound that all buttons share.</summary>
        public SoundData? clickSound;

        public bool useDefaultScaleCurve;

        /// <summary>The object to scale; by default, the button itself.</summary>
        public SceneObject? scaleTarget;
    }

    private static ButtonSetting? _globalSettings;

    public Button? button;
    public DefaultSettings defaultSettings = new();

    /// <summary>Whether to switch between two separate buttons for the enabled and the disabled state.</summary>
    public bool useDisableButton;
    public Button? enableButton;
    public Button? disableButton;

    /// <summary>Whether a disabled button also ignores clicks.</summary>
    public bool usdInteractable;

    public event Action? onEnableStateChanged;

    public bool Enable { get; set; } = true;

    public static ButtonSetting GlobalSettings
    {
        get
        {
            if (_globalSettings.IsAlive())
                return _globalSettings;
            var settings = Template.Create("ButtonSettings", active: false);
            Scenes.Persist(settings);
            return _globalSettings = settings.Get<ButtonSetting>()!;
        }
    }

    /// <summary>Replaces all click handlers that were added by code. Handlers from the template stay.</summary>
    public void SetListener(Action action)
    {
        foreach (var it in Buttons)
        {
            it.ClearClickHandlers();
            it.AddClickHandler(action);
        }
    }

    public void SetEnable(bool enable)
    {
        Enable = enable;
        if (useDisableButton)
        {
            enableButton?.Object.SetActive(enable);
            disableButton?.Object.SetActive(!enable);
        }
        if (usdInteractable && SingleButton is { } it)
            it.Interactable = enable;
        onEnableStateChanged?.Invoke();
    }

    public virtual void OnPointerDown(PointerEvent pointer)
    {
        StopAllCoroutines();
        ApplyScaleCurve(0);
    }

    public virtual void OnPointerUp(PointerEvent pointer)
    {
        if (defaultSettings.useDefaultSound && pointer.IsClick)
            SoundManager.Instance.PlaySfx(defaultSettings.clickSound ?? GlobalSettings.clickSound);
        StopAllCoroutines();
        if (defaultSettings.useDefaultScaleCurve)
            StartCoroutine(Release());
    }

    protected override void OnCreate()
    {
        Enable = true;
        if (!useDisableButton)
            return;
        if (enableButton is null)
            Log.Warning("ButtonBase", "Enable Button이 연결되지 않았습니다. path: " + Object.GetFullPath());
        if (disableButton is null)
            Log.Warning("ButtonBase", "Disable Button이 연결되지 않았습니다. path: " + Object.GetFullPath());
    }

    protected override void OnEnable()
    {
        if (defaultSettings.useDefaultScaleCurve)
            ScaleTarget.LocalScale = Vector2.One;
    }

    private Button? SingleButton => button ??= Object.Get<Button>();

    private IEnumerable<Button> Buttons
    {
        get
        {
            foreach (var it in useDisableButton ? [enableButton, disableButton] : new[] { SingleButton })
                if (it is not null)
                    yield return it;
        }
    }

    private SceneObject ScaleTarget => defaultSettings.scaleTarget ?? Object;

    private void ApplyScaleCurve(float time)
    {
        if (defaultSettings.useDefaultScaleCurve)
            ScaleTarget.LocalScale = new Vector2(GlobalSettings.clickScaleCurve.Evaluate(time));
    }

    private IEnumerator Release()
    {
        // The number of keys is used as the duration in seconds. The curve ends earlier, so the animation always completes.
        for (var timer = 0f; timer < GlobalSettings.clickScaleCurve.KeyCount;)
        {
            timer += Time.RealDelta;
            ApplyScaleCurve(timer);
            yield return null;
        }
        ScaleTarget.LocalScale = Vector2.One;
    }
}
