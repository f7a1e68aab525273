namespace HVT;

/// <summary>Marks the parent object of stacked windows. Currently unused.</summary>
public sealed class UIStack : Component;
