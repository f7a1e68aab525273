namespace HVT;

/// <summary>The camp's talents, which strengthen every hero.</summary>
public sealed class PlayerCamp_Growth
{
    /// <summary>Sums of the learned basic talents.</summary>
    public Dictionary<EStat, float> abilities { get; } = [];

    /// <summary>The learned epic talents.</summary>
    public List<TraitData> traits { get; } = [];

    public void Init() { }

    public void UpdateAlert() { }
}
