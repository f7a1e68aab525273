using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.BattleUi;

/// <summary>Directions given to the player must be correct and appear when he can use them.</summary>
public sealed class GuideTests : BattleUiTestBase
{
    private static IngamePositionGuideArrow BossArrow => Canvas_IngameWorld.Instance.bossRoomArrow;

    private static bool IsGuideTalking => UiManager.Get<Canvas_IngameMain>().Object.GetInChildren<UiGuide_Chr>() is not null;

    /// <summary>From any cell, the straight line to the next waypoint must not hit a wall.</summary>
    [Fact]
    public void The_guide_arrow_leads_to_the_final_boss_on_every_map()
    {
        foreach (var info in Table.Map.Values.Where(static it => Table.Stage.Values.Any(stage => stage.map_key == it.key_number && stage.stage_type == EStageType.normal)))
        {
            var map = Map.LoadMap(info);
            var (pathfinder, goal) = (new GuideArrowPathfinder(map), map.GetPosition(EMapPosition.FinalBossPosition));
            for (var y = map.MinY; y <= map.MaxY; y += 5)
                for (var x = map.MinX; x <= map.MaxX; x += 3)
                    if (!IsWall(map, map.GetCellCenter(new Cell(x, y))))
                        Assert.True(ReachesGoal(map, pathfinder, map.GetCellCenter(new Cell(x, y)), goal), $"{info.MapName}: no path to the boss from {x}, {y}");
            map.Object.Destroy();
        }
    }

    private static bool ReachesGoal(Map map, GuideArrowPathfinder pathfinder, Vector2 position, Vector2 goal)
    {
        for (var steps = 0; steps < 1000; steps++)
        {
            if (Vector2.Distance(position, goal) < 2)
                return true;
            position += Vector2.Normalize(pathfinder.GetNextWaypoint(position, goal) - position) * 0.5f;
            if (IsWall(map, position))
                return false;
        }
        return false;
    }

    private static bool IsWall(Map map, Vector2 position) => map.GetTileType(position) is ETileType.None or ETileType.Wall;

    /// <summary>Hero positions around the first bend of the path and in a dead end beside it.</summary>
    [Theory]
    [InlineData(0, 3)]
    [InlineData(9, 27)]
    [InlineData(4, 40)]
    [InlineData(-6, 66)]
    public void The_boss_arrow_is_where_the_path_leaves_the_screen(float x, float y)
    {
        Hero.SetPosition(new Vector2(x, y));
        HeadlessHost.RunFor(1);
        var (camera, arrowPosition) = (IngameManager.Instance.Cam, BossArrow.Object.Position);
        Assert.True(BossArrow.obj_icon.Active);
        Vector2[] edgeDistances = [arrowPosition - camera.GetMin() - new Vector2(BossArrow.padding.Left, BossArrow.padding.Bottom), camera.GetMax() - arrowPosition - new Vector2(BossArrow.padding.Right, BossArrow.padding.Top)];
        Assert.Equal(0, edgeDistances.Min(static distances => Math.Min(distances.X, distances.Y)), 0.01f);
        var direction = Util.NormalizeOrZero(arrowPosition - Hero.Position);
        Assert.Equal(Util.SignedAngle(direction), BossArrow.obj_arrow.Rotation, 0.5f);
        for (var step = 0.5f; step <= 3; step += 0.5f)
            Assert.False(Game.CurrentMap.IsWall(Hero.Position + direction * step), $"The arrow points at a wall, {step} units away.");
    }

    [Fact]
    public void The_boss_arrow_points_to_a_guardian_outside_of_the_screen()
    {
        var run = (Game_Normal)Game;
        var place = run.GetSpawnPosition(run.nextBossData);
        run.GenGuardian(run.nextBossData);
        foreach (var (distance, isShown) in new[] { (15, true), (0, false) })
        {
            Hero.SetPosition(place with { Y = place.Y - distance });
            HeadlessHost.RunFor(0.2f);
            Assert.Equal(isShown, BossArrow.obj_icon.Active);
        }
    }

    [Fact]
    public void The_path_is_explained_only_while_the_hero_is_not_in_danger()
    {
        Hero.Hp = Hero.MaxHp / 4;
        RunBattle(25);
        Assert.False(IsGuideTalking);
        Hero.Hp = Hero.MaxHp;
        HeadlessHost.RunFor(0.2f);
        Assert.True(IsGuideTalking);
    }

    [Theory]
    [InlineData(true, 0)]
    [InlineData(false, 41001)]
    public void The_path_is_explained_only_once(bool resumed, int clearedStage)
    {
        (Player.DbContext.Stage.Entity.triedStage, Player.DbContext.Stage.Entity.completedBoss) = (clearedStage, 9);
        Game.Save();
        HeadlessHost.RunUntilCompleted(GameManager.Instance.ChangeScene(ESceneName.Outgame));
        if (resumed)
            HeadlessHost.RunUntilCompleted(IngamePlayer.Data.Load());
        Battle.Start(new GameInitData { FromSavedData = resumed, StageKey = 41001, CharacterKeys = [30001, 30002] });
        Hero.MaxHp = Hero.Hp = 1_000_000;
        RunBattle(25);
        Assert.False(IsGuideTalking);
    }

    /// <summary>Runs the battle without experience, because a level-up would open the skill cards and pause it.</summary>
    private void RunBattle(float seconds)
    {
        Game.DropExpObject = false;
        HeadlessHost.RunFor(seconds);
        Assert.True(Game.GameTime > seconds - 1);
    }
}
