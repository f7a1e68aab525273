namespace HVT;

/// <summary>Marks the place where windows lie one over another. Nobody uses it yet.</summary>
public sealed class UIStack : Component;
