namespace HVT;

/// <summary>Shots, grounds and traps: their look is a pooled object of its own, and both go back to their pools together.</summary>
public abstract class Dressed : Component
{
    public SceneObject? Renderer { get; private set; }

    public void SetRenderer(SceneObject renderer)
    {
        ResourceManager.Destroy(Renderer);
        Renderer = renderer;
    }

    protected void Undress()
    {
        ResourceManager.Destroy(Renderer);
        Renderer = null;
    }

    public virtual void Destroy()
    {
        Undress();
        ResourceManager.Destroy(Object);
    }
}
