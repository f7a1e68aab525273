namespace HVT;

// Known by name and place only: nothing of the game opens them, and they have no template.

/// <summary>Nobody uses it yet.</summary>
[ResourcePath("UI/Canvas_Terms")]
public sealed class Canvas_Terms : UiView;

/// <summary>Nobody uses it yet.</summary>
[ResourcePath("UI/Outgame/Canvas_AccessoryInventory/Canvas_AccessoryCharacter_PopUnlock")]
public sealed class Canvas_CharacterMain_UnlockPopup : UiView;

/// <summary>Nobody uses it yet.</summary>
[ResourcePath("UI/Outgame/Canvas_SelectCharacter")]
public sealed class Canvas_SelectCharacter : UiView;
