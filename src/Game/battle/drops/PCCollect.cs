namespace HVT;

/// <summary>Collects items in a circle around the hero.</summary>
public sealed class PCCollect : Component, IContactListener
{
    private float _originRadius;

    /// <summary>Trigger around the hero. The template defines its base radius, to which bonuses are applied.</summary>
    public CircleCollider? col;

    protected override void OnCreate() => _originRadius = col?.Radius ?? 0;

    public void SetRadius(float scale)
    {
        if (col is not null)
            col.Radius = _originRadius * scale;
    }

    void IContactListener.OnContactBegin(Collider other)
    {
        if (other.Object.Tag == "pickup")
            other.Object.Get<IngamePickUpObject>()?.OnHit();
    }
}
