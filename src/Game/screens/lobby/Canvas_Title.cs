namespace HVT;

/// <summary>The title screen. Shows the progress of the startup, then waits for a tap.</summary>
public sealed class Canvas_Title : Component
{
    public Slider loadingGuage = null!;
    public Button btnTapToStart = null!;
    public Button btnReplayIntro = null!;
    public Text versionInfo = null!;

    /// <summary>A notice about the terms of service at the first start. A click opens them.</summary>
    public SceneObject obj_confirm = null!;
    public Animator anim = null!;
    public float loadingTime;
    public float curProgress;

    /// <summary>
    /// Speed of the progress bar, as a fraction of its length per second. If 0, the speed is chosen automatically.
    /// </summary>
    public float forceSpeed;
    public Action? onClickStart;

    private bool _isTapAllowed;

    protected override void OnCreate()
    {
        btnTapToStart.AddClickHandler(OnClick_TapToStart);
        btnTapToStart.Object.SetActive(false);
        obj_confirm.Get<Button>()!.AddClickHandler(static () => QelHelper.Tarn_OpenTermsAndPolicy(null, null));
        obj_confirm.SetActive(false);
    }

    protected override void OnEnable() => loadingTime = loadingGuage.Value = 0;

    protected override void OnUpdate()
    {
        loadingTime += Time.Delta;
        var remaining = curProgress - loadingGuage.Value;
        var speed = forceSpeed > 0
            ? forceSpeed
            : loadingTime <= 0 ? 0 : curProgress / loadingTime * (remaining > 0.3f ? 2 : remaining > 0.1f ? 1.5f : 1);
        loadingGuage.Value = Math.Clamp(loadingGuage.Value + speed * Time.Delta, 0, curProgress);
    }

    public void SetLoadingGuage(float rate) => curProgress = rate;

    public void EnableTapToStart()
    {
        _isTapAllowed = true;
        if (GameManager.Instance.IsFirstLogin)
            obj_confirm.SetActive(true);
    }

    public void OnClick_TapToStart()
    {
        if (_isTapAllowed)
            onClickStart?.Invoke();
    }
}
