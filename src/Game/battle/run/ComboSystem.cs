namespace HVT;

/// <summary>Counts the hero's hits that follow each other closely. Only for show.</summary>
public sealed class ComboSystem
{
    private float comboTimer;

    public int Combo { get; set; }

    /// <summary>Also tells of a reset when the count was 0 already.</summary>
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
