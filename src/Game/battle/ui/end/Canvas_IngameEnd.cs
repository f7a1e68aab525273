namespace HVT;

/// <summary>The beacon burns.</summary>
[ResourcePath("UI/Ingame/Canvas_IngameEnd_Success")]
public sealed class Canvas_IngameEnd_Success : UiView
{
    public UI_IngameEnd ingameEnd = null!;

    public override void OnShow()
    {
        ingameEnd.Show();
        BattleSound.Victory.Play();
    }

    public override void OnHide() => ingameEnd.Hide();
}

/// <summary>The light failed, but one ember is left.</summary>
[ResourcePath("UI/Ingame/Canvas_IngameEnd_Fail")]
public sealed class Canvas_IngameEnd_Fail : UiView
{
    public UI_IngameEnd ingameEnd = null!;

    public override void OnShow()
    {
        ingameEnd.Show();
        BattleSound.Defeat.Play();
    }

    public override void OnHide() => ingameEnd.Hide();
}
