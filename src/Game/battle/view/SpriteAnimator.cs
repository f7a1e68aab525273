namespace HVT;

/// <summary>A named sequence of sprites.</summary>
public sealed class SpriteAnimationClip
{
    public string trigger = "";
    public float interval = 0.2f; // seconds per sprite
    public List<Sprite> anims = [];
}

/// <summary>Plays sprite sequences in scaled time. Currently unused.</summary>
public sealed class SpriteAnimator : Component
{
    private SpriteRenderer? _render;
    private SpriteAnimationClip? _curClip;
    private float _timeToNextSprite;
    private int _spriteIndex;

    public List<SpriteAnimationClip> animationClips = [];

    protected override void OnCreate() => _render = Object.Get<SpriteRenderer>();

    /// <summary>Starts a clip. An unknown name stops the current clip.</summary>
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
        _timeToNextSprite -= Time.Delta;
        if (_timeToNextSprite <= 0)
            Show(clip, (_spriteIndex + 1) % clip.anims.Count);
    }

    private void Show(SpriteAnimationClip clip, int index)
    {
        (_spriteIndex, _timeToNextSprite) = (index, clip.interval);
        if (_render is not null)
            _render.Sprite = clip.anims[index];
    }
}
