namespace HVT;

/// <summary>Result screen after a victory.</summary>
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

/// <summary>Result screen after a defeat.</summary>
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
