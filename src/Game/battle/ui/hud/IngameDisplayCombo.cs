using USM;

namespace HVT;

/// <summary>Shows the combo count. The effect behind it grows with the count.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class IngameDisplayCombo : Component
{
    private const float MinUpdateInterval = 0.12f; // min. scaled seconds between two updates

    private float lastComboTime = float.MinValue;

    /// <summary>Effect behind the combo count. States: off, none, normal, fire, spark.</summary>
    public UiStateMachineBehaviour usm = null!;

    /// <summary>Texts that all show the combo count. Each state of the effect has its own, with a different size and color.</summary>
    public SpriteText[] text = [];
    public Animator anim = null!;

    public void Hide() => usm.Play("off");

    public void Combo_ComboChanged(int comboNum)
    {
        if (comboNum == 0 || Time.Now - lastComboTime < MinUpdateInterval)
            return;
        lastComboTime = Time.Now;
        var rules = Table.Const;
        var state = comboNum >= rules.combo_spark ? "spark"
            : comboNum >= rules.combo_fire ? "fire"
            : comboNum >= rules.combo_normal ? "normal"
            : "none";
        if (state != usm.CurrentStateName)
        {
            usm.Play(state);
            if (state != "none")
                BattleSound.Combo.Play();
        }
        var number = comboNum.ToString();
        foreach (var spriteText in text)
            spriteText.text = number;
        anim.Play("ui_combo");
    }
}
