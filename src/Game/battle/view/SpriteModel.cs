namespace HVT;

/// <summary>A model made of visuals on this object and its children. It can flash white for a moment.</summary>
public class SpriteModel : Component
{
    private const float FlashStepTime = 0.05f;

    private readonly List<Visual> m_renderers = [];
    private float flash;
    private float _flashStepTimeLeft;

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
            (_flashStepTimeLeft, flash) = (0, flashInit);
        else
            flash = flashInit;
    }

    public virtual void SetFlash(float amount)
    {
        for (var i = 0; i < m_renderers.Count; i++)
            m_renderers[i].ColorEffects = m_renderers[i].ColorEffects with { Flash = amount };
    }

    protected override void OnUpdate()
    {
        if (flash <= 0)
            return;
        if (_flashStepTimeLeft <= 0)
        {
            SetFlash(flash);
            _flashStepTimeLeft = FlashStepTime;
            return;
        }
        _flashStepTimeLeft -= Time.Delta;
        if (_flashStepTimeLeft > 0)
            return;
        flash -= flashInit * FlashStepTime / flashDuration;
        SetFlash(Math.Max(0, flash));
        _flashStepTimeLeft = FlashStepTime;
    }
}
