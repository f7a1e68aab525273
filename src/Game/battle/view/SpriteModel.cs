namespace HVT;

/// <summary>Makes all visuals below this object flash white for a moment.</summary>
public class SpriteModel : Component
{
    private const float Step = 0.05f;

    private readonly List<Visual> m_renderers = [];
    private float flash;
    private float _wait;

    public float flashDuration = 0.25f;
    public float flashInit = 0.4f;

    protected override void OnCreate() => Object.CollectInChildren(m_renderers, includeInactive: true);

    protected override void OnEnable()
    {
        flash = 0;
        SetFlash(0);
    }

    public virtual void FlashWhite()
    {
        if (flash <= 0)
            (_wait, flash) = (0, flashInit);
        else
            flash = flashInit;
    }

    public virtual void SetFlash(float amount)
    {
        for (var i = 0; i < m_renderers.Count; i++)
            m_renderers[i].Look = m_renderers[i].Look with { Flash = amount };
    }

    protected override void OnUpdate()
    {
        if (flash <= 0)
            return;
        if (_wait <= 0)
        {
            SetFlash(flash);
            _wait = Step;
            return;
        }
        _wait -= Time.Delta;
        if (_wait > 0)
            return;
        flash -= flashInit * Step / flashDuration;
        SetFlash(Math.Max(0, flash));
        _wait = Step;
    }
}
