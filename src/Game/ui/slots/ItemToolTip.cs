using Emberwatch.Engine;

namespace HVT;

/// <summary>Tells what the item of a slot is.</summary>
public sealed class ItemToolTip : Component
{
    public Text text_name = null!;
    public Text text_desc = null!;
}
