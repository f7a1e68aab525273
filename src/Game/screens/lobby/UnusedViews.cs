namespace HVT;

// These views have no template, and the game never opens them.

/// <summary>Currently unused.</summary>
[ResourcePath("UI/Canvas_Terms")]
public sealed class Canvas_Terms : UiView;

/// <summary>Currently unused.</summary>
[ResourcePath("UI/Outgame/Canvas_AccessoryInventory/Canvas_AccessoryCharacter_PopUnlock")]
public sealed class Canvas_CharacterMain_UnlockPopup : UiView;

/// <summary>Currently unused.</summary>
[ResourcePath("UI/Outgame/Canvas_SelectCharacter")]
public sealed class Canvas_SelectCharacter : UiView;
