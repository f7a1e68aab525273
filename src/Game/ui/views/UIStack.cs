namespace HVT;

/// <summary>Marks the place where windows lie one over another.</summary>
public sealed class UIStack : Component;
