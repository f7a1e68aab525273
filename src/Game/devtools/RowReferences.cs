using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;
using Emberwatch.Engine;

namespace HVT;

/// <summary>Rewards, templates and timelines that rows name, and what a timeline shows: all that <see cref="Table.VerifyInfo"/> leaves out.</summary>
public static class RowReferences
{
    public static IEnumerable<(TableInfo Row, string Fault)> Missing() => Rewards().Concat(Templates()).Concat(Monsters()).Concat(Weapons());

    private static IEnumerable<(TableInfo, string)> Rewards()
    {
        var named = Keys(Table.StageReward.Values, static row => row.reward)
            .Concat(Keys(Table.Attend.Values, static row => row.rewards))
            .Concat(Keys(Table.Mission.Values, static row => row.rewards))
            .Concat(Keys(Table.EventGrowth.Values, static row => [row.normal_reward_key, row.premium_reward_key1, row.premium_reward_key2]))
            .Concat(Keys(Table.BossPlayReward.Values.SelectMany(static rows => rows), static row => row.reward_key))
            .Concat(Keys(Table.ItemGroup.Values, static row => row.initial_item))
            .Concat(Keys(Table.Product.Values.Where(static row => row.reward_type == ERewardType.Item), static row => row.rewards));
        foreach (var (row, item) in named)
            if (!Table.Item.ContainsKey(item))
                yield return (row, $"there is no item {item}");
        foreach (var (row, group) in Keys(Table.Stage.Values, static row => [row.clear_reward, row.ingame_box]))
            if (group != 0 && !Table.ItemDrop.ContainsKey(group))
                yield return (row, $"there is no drop group {group}");
    }

    private static IEnumerable<(TableInfo, string)> Templates()
    {
        var named = Paths(Table.Projectile.Values, static row => [row.eff_path])
            .Concat(Paths(Table.MonsterSkill.Values, static row => [row.res_dmg_eff, row.res_1]))
            .Concat(Paths(Table.Item.Values, static row => [row.ingame_resource]));
        foreach (var (row, path) in named)
            if (!Assets.HasTemplate(path))
                yield return (row, $"there is no template \"{path}\"");
    }

    /// <summary>Timelines name what draws them, and their effects, without a folder.</summary>
    private static IEnumerable<(TableInfo, string)> Monsters()
    {
        var looks = ActionToolResourceManager.Folders.SelectMany(Assets.TemplatesIn).Select(static path => path.Split('/')[^1]).ToHashSet();
        foreach (var monster in Table.Monster.Values.DistinctBy(static row => row.resource_path))
        {
            if (!Assets.Has(monster.resource_path))
                continue; // the row itself says so
            var timeline = ActionToolResourceManager.Instance.LoadActorData(monster.resource_path);
            foreach (var name in monster.type == EMonsterType.Wall ? (string[])["idle", "move", "die"] : ["move", "die"])
                if (!timeline.ActionDataList.Exists(action => action.Name == name && action.Duration > 0))
                    yield return (monster, $"{monster.resource_path} has no action \"{name}\"");
            foreach (var look in timeline.ActionDataList.SelectMany(static action => action.ArtData).OfType<EffectEventData>().Select(static effect => effect.PrefabName).Append(timeline.RendererName).Distinct())
                if (!looks.Contains(look))
                    yield return (monster, $"{monster.resource_path}: there is no template \"{look}\"");
        }
    }

    private static IEnumerable<(TableInfo, string)> Weapons()
    {
        foreach (var (row, path) in Paths(Table.Skill.Values, static row => [row.res_weapon, row.res_weapon2]))
            if (!Assets.Has(path))
                yield return (row, $"there is no timeline \"{path}\"");
    }

    private static IEnumerable<(TableInfo Row, int Key)> Keys<TRow>(IEnumerable<TRow> rows, Func<TRow, int[]> keys) where TRow : TableInfo =>
        rows.SelectMany(row => keys(row).Select(key => ((TableInfo)row, key)));

    private static IEnumerable<(TableInfo Row, string Path)> Paths<TRow>(IEnumerable<TRow> rows, Func<TRow, string[]> paths) where TRow : TableInfo =>
        rows.SelectMany(row => paths(row).Where(static path => !string.IsNullOrEmpty(path)).Select(path => ((TableInfo)row, path)));
}
