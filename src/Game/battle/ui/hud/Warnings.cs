namespace HVT;

/// <summary>The night tears open, and a boss looks out.</summary>
[ResourcePath("UI/Ingame/BossWarning/Canvas_BossWarning")]
public sealed class Canvas_BossWarning : TimedUiView
{
    public Text textName = null!;
    public Text textDesc = null!;

    public void Setup(int monsterKey)
    {
        var monster = Table.Monster[monsterKey];
        textName.Value = monster.Localized_Name;
        textDesc.Value = monster.Localized_Desc;
        BattleSound.BossWarning.Play();
    }
}

/// <summary>Many eyes in the dark: a crowd is on its way.</summary>
[ResourcePath("UI/Ingame/Canvas_MonsterWarning")]
public sealed class Canvas_MonsterWarning : TimedUiView
{
    public override void OnShow()
    {
        base.OnShow();
        BattleSound.WaveWarning.Play();
    }
}
