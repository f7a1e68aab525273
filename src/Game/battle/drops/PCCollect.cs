namespace HVT;

/// <summary>The circle around the hero that gathers what lies in it.</summary>
public sealed class PCCollect : Component, IContactListener
{
    private float _originRadius;

    /// <summary>A trigger on a child of the hero; its radius in the template is the one without any bonus.</summary>
    public CircleCollider? col;

    protected override void OnCreate() => _originRadius = col?.Radius ?? 0;

    public void SetRadius(float scale)
    {
        if (col is not null)
            col.Radius = _originRadius * scale;
    }

    void IContactListener.ContactBegin(Collider other)
    {
        if (other.Object.Tag == "pickup")
            other.Object.Get<IngamePickUpObject>()?.OnHit();
    }
}
