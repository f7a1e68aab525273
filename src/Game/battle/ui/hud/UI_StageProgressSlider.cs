using System.Numerics;

namespace HVT;

/// <summary>Progress bar for the path from the start to the final boss.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class UI_StageProgressSlider : Component
{
    private const int FinalBoss = (int)EBossType.FinalBoss;

    private int _midBossCount;
    private float _updateTimer;

    public SceneObject startPos = null!;
    public SceneObject[] midBossIcons = [];
    public SceneObject finalBossIcon = null!;

    /// <summary>Marks the hero's position on the progress bar.</summary>
    public SceneObject arrow = null!;
    public Image heroPortrait = null!;
    public Image boss = null!;

    /// <summary>The progress bar, filled up to the hero's position.</summary>
    public Image slider = null!;

    /// <summary>Fill amount of the bar at the start of the stage. At the final boss, it is <see cref="_sliderMax"/>.</summary>
    public float _sliderMin = 0.06f;
    public float _sliderMax = 0.94f;

    /// <summary>Seconds between two updates.</summary>
    public float _updateTick = 0.2f;

    public void SetMidBossCount(int count)
    {
        _midBossCount = Math.Min(count, midBossIcons.Length);
        var (start, end) = (startPos.Position.X, finalBossIcon.Position.X);
        for (var i = 0; i < midBossIcons.Length; i++)
        {
            midBossIcons[i].SetActive(i < _midBossCount);
            midBossIcons[i].Position = midBossIcons[i].Position with { X = start + (end - start) * (i + 1) / (_midBossCount + 1) };
        }
        _updateTimer = _updateTick; // update the bar in the next frame
    }

    /// <summary>Sets the portraits of the hero and the final boss.</summary>
    public void SetPortraits(Sprite? hero, Sprite? finalBoss) => (heroPortrait.Sprite, boss.Sprite) = (hero, finalBoss);

    public void UpdateProgress()
    {
        _updateTimer += Time.Delta;
        if (_updateTimer < _updateTick)
            return;
        _updateTimer = 0;
        var run = (Game_Normal)Game.Current;
        var next = run.nextBossData.bossType;
        SetProgress((int)next, run.CurBoss is not null ? 1 : GetProgressToNextBoss(run, next));
    }

    /// <param name="bossIndex">The next boss, as a value of <see cref="EBossType"/>.</param>
    /// <param name="rate">Progress from the previous boss to the next one, 0 to 1.</param>
    public void SetProgress(int bossIndex, float rate)
    {
        var last = bossIndex == FinalBoss ? _midBossCount - 1 : bossIndex - 2;
        var from = (last >= 0 ? midBossIcons[last] : startPos).Position.X;
        var to = (bossIndex == FinalBoss ? finalBossIcon : midBossIcons[Math.Max(0, bossIndex - 1)]).Position.X;
        var x = from + Math.Clamp(rate, 0, 1) * (to - from);
        arrow.Position = arrow.Position with { X = x };
        var (start, end) = (startPos.Position.X, finalBossIcon.Position.X);
        slider.FillAmount = _sliderMin + (x - start) / (end - start) * (_sliderMax - _sliderMin);
    }

    /// <summary>Returns the hero's progress from the previous boss to the next one, 0 to 1, along the straight line between them.</summary>
    private float GetProgressToNextBoss(Game_Normal run, EBossType next)
    {
        var map = run.CurrentMap;
        var previous = next switch
        {
            EBossType.MidBoss2 => EBossType.MidBoss1,
            EBossType.FinalBoss when _midBossCount == 1 => EBossType.MidBoss1,
            EBossType.FinalBoss when _midBossCount == 2 => EBossType.MidBoss2,
            _ => EBossType.None,
        };
        if (map.GetBossNode(next) is not { } target || (previous == EBossType.None ? map.Nodes[0] : map.GetBossNode(previous)) is not { } start)
            return 0;
        var startToTarget = target.position - start.position;
        return startToTarget == Vector2.Zero ? 1 : Math.Clamp(Vector2.Dot(run.CurPlayer.Position - start.position, startToTarget) / startToTarget.LengthSquared(), 0, 1);
    }
}
