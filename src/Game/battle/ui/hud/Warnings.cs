namespace HVT;

/// <summary>Banner that announces a boss.</summary>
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

/// <summary>Banner that announces a large wave of monsters.</summary>
[ResourcePath("UI/Ingame/Canvas_MonsterWarning")]
public sealed class Canvas_MonsterWarning : TimedUiView
{
    public override void OnShow()
    {
        base.OnShow();
        BattleSound.WaveWarning.Play();
    }
}
