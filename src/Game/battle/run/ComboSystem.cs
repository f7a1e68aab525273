namespace HVT;

/// <summary>Counts the hero's hits in quick succession. The combo is only displayed and has no effect on the battle.</summary>
public sealed class ComboSystem
{
    private float comboTimer;

    public int Combo { get; set; }

    /// <summary>Raised with the new count after each hit, and with 0 whenever some time has passed without a hit.</summary>
    public event Action<int>? ComboChanged;

    public void AddCombo()
    {
        comboTimer = 0;
        Combo++;
        ComboChanged?.Invoke(Combo);
    }

    public void UpdateTimer(float tick)
    {
        comboTimer += tick;
        if (comboTimer <= Table.Const.combo_maintain_time.ToTime())
            return;
        Combo = 0;
        comboTimer = 0;
        ComboChanged?.Invoke(0);
    }
}
