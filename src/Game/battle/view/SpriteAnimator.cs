namespace HVT;

/// <summary>A row of drawings under a name.</summary>
public sealed class SpriteAnimationClip
{
    public string trigger = "";
    public float interval = 0.2f; // seconds a drawing
    public List<Sprite> anims = [];
}

/// <summary>Shows drawings one after the other. Scaled time. Nobody uses it yet.</summary>
public sealed class SpriteAnimator : Component
{
    private SpriteRenderer? _render;
    private SpriteAnimationClip? _curClip;
    private float _wait;
    private int _shown;

    public List<SpriteAnimationClip> animationClips = [];

    protected override void OnCreate() => _render = Object.Get<SpriteRenderer>();

    /// <summary>Begins a clip from its first drawing. An unknown one ends what runs.</summary>
    public void SetTrigger(string trigger)
    {
        _curClip = animationClips.Find(clip => clip.trigger == trigger);
        if (_curClip is { anims.Count: > 0 } clip)
            Show(clip, 0);
    }

    protected override void OnDisable() => _curClip = null;

    protected override void OnUpdate()
    {
        if (_curClip is not { anims.Count: > 1 } clip)
            return;
        _wait -= Time.Delta;
        if (_wait <= 0)
            Show(clip, (_shown + 1) % clip.anims.Count);
    }

    private void Show(SpriteAnimationClip clip, int index)
    {
        (_shown, _wait) = (index, clip.interval);
        if (_render is not null)
            _render.Sprite = clip.anims[index];
    }
}
