namespace HVT;

/// <summary>Base of projectiles, damage areas and traps. Their visual is a separate object with its own pool.</summary>
public abstract class ObjectWithRenderer : Component
{
    public SceneObject? Renderer { get; private set; }

    public void SetRenderer(SceneObject renderer)
    {
        ResourceManager.Destroy(Renderer);
        Renderer = renderer;
    }

    protected void ReleaseRenderer()
    {
        ResourceManager.Destroy(Renderer);
        Renderer = null;
    }

    public virtual void Destroy()
    {
        ReleaseRenderer();
        ResourceManager.Destroy(Object);
    }
}
