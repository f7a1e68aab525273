namespace Bramwick.Core;

/// <summary>
/// Scrolls the texture of a sprite, for water or clouds. Speeds are in texture widths and heights per second. Currently
/// unused.
/// </summary>
public sealed class UVscroll : Component
{
    public float scrollSpeedX = 0.5f;
    public float scrollSpeedY = 0.5f;

    private Material? _material;

    protected override void OnStart()
    {
        if (Object.TryGet<SpriteRenderer>(out var rend))
            _material = rend.Material = rend.Material?.Copy() ?? new Material("scroll");
    }

    protected override void OnUpdate()
    {
        if (_material is null)
            return;
        _material[Material.UOffset] = Time.Now * scrollSpeedX;
        _material[Material.VOffset] = Time.Now * scrollSpeedY;
    }
}
