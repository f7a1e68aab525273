using Emberwatch.Engine;
using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;
using HVT;

namespace Emberwatch.ContentBuilder.Tests.Tables;

/// <summary>Whatever a row names exists.</summary>
public class ReferenceTests
{
    public ReferenceTests() => GameContent.Load();

    [Fact]
    public void Rows_name_only_keys_texts_and_sprites_that_exist()
    {
        using var faults = new Faults();
        var sink = Log.Sink;
        Log.Sink = (_, _, message) => faults.Need(false, message);
        try
        {
            Table.VerifyInfo();
        }
        finally
        {
            Log.Sink = sink;
        }
    }

    /// <summary>Other tests take this for granted.</summary>
    [Fact]
    public void Every_reward_exists()
    {
        using var faults = new Faults();
        void Need(string row, IEnumerable<int> items)
        {
            foreach (var item in items)
                faults.Need(Table.Item.ContainsKey(item), $"{row}: there is no item {item}");
        }

        foreach (var row in Table.StageReward.Values)
            Need($"stage_reward {row.key_number}", row.reward);
        foreach (var row in Table.Attend.Values)
            Need($"event_attend {row.key_number}", row.rewards);
        foreach (var row in Table.Mission.Values)
            Need($"mission {row.key_number}", row.rewards);
        foreach (var row in Table.EventGrowth.Values)
            Need($"event_growth {row.level}", [row.normal_reward_key, row.premium_reward_key1, row.premium_reward_key2]);
        foreach (var row in Table.BossPlayReward.Values.SelectMany(rows => rows))
            Need($"boss_play_reward {row.key_number}", row.reward_key);
        foreach (var row in Table.ItemGroup.Values)
            Need($"item_group {row.key_number}", row.initial_item);
        foreach (var row in Table.Product.Values.Where(row => row.reward_type == ERewardType.Item))
            Need($"product {row.key_number}", row.rewards);
        foreach (var row in Table.Stage.Values)
            foreach (var group in (int[])[row.clear_reward, row.ingame_box])
                faults.Need(group == 0 || Table.ItemDrop.ContainsKey(group), $"stage {row.key_number}: there is no drop group {group}");
    }

    [Fact]
    public void Every_template_that_rows_name_exists()
    {
        using var faults = new Faults();
        foreach (var path in Templates().Distinct())
            faults.Need(Assets.HasTemplate(path), $"there is no template '{path}'");
    }

    /// <summary>Timelines name what draws them, and their effects, without a folder.</summary>
    [Fact]
    public void Every_timeline_has_its_looks_and_the_actions_that_the_battle_plays()
    {
        using var faults = new Faults();
        var looks = ActionToolResourceManager.Folders.SelectMany(Assets.TemplatesIn).Select(path => path.Split('/')[^1]).ToHashSet();
        foreach (var monster in Table.Monster.Values.DistinctBy(row => row.resource_path))
        {
            if (!faults.Need(Assets.Has(monster.resource_path), $"monster {monster.key_number}: no timeline '{monster.resource_path}'"))
                continue;
            var timeline = ActionToolResourceManager.Instance.LoadActorData(monster.resource_path);
            foreach (var name in monster.type == EMonsterType.Wall ? (string[])["idle", "move", "die"] : ["move", "die"])
                faults.Need(timeline.ActionDataList.Exists(action => action.Name == name && action.Duration > 0), $"{monster.resource_path}: no action '{name}'");
            foreach (var look in timeline.ActionDataList.SelectMany(action => action.ArtData).OfType<EffectEventData>().Select(effect => effect.PrefabName).Append(timeline.RendererName).Distinct())
                faults.Need(looks.Contains(look), $"{monster.resource_path}: there is no template '{look}'");
        }

        foreach (var path in Table.Skill.Values.SelectMany(row => (string[])[row.res_weapon, row.res_weapon2]).Where(path => path.Length > 0).Distinct())
            faults.Need(Assets.Has(path), $"skill: no timeline '{path}'");
    }

    private static IEnumerable<string> Templates()
    {
        var named = Table.Character.Values.Select(row => row.resource_path)
            .Concat(Table.Skill.Values.Select(row => row.res))
            .Concat(Table.Projectile.Values.SelectMany(row => (string[])[row.resource_path, row.eff_path]))
            .Concat(Table.MonsterSkill.Values.SelectMany(row => (string[])[row.res_dmg_eff, row.res_1]))
            .Concat(Table.Item.Values.Select(row => row.ingame_resource));
        return named.Where(path => !string.IsNullOrEmpty(path));
    }
}
