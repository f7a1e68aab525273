using System.Diagnostics.CodeAnalysis;

namespace HVT;

/// <summary>
/// Validates a saved run before it is resumed, and removes everything that doesn't exist in the data tables. Players can
/// easily manipulate the file, and the rewards in it are paid to their account.
/// </summary>
public static class RunValidator
{
    /// <summary>
    /// Whether a saved run can be resumed: always in normal stages, in other modes only to pay the rewards of a won run.
    /// </summary>
    public static bool CanResume([NotNullWhen(true)] IngameDbContext? run) =>
        run is not null && Table.Stage.TryGetValue(run.stage.stageKey, out var stage) && (stage.stage_type == EStageType.normal || run.stage.bossIndex > 0);

    public static void RemoveInvalidData(IngameDbContext run)
    {
        run.stage.kill = Math.Max(0, run.stage.kill);
        run.stage.bossIndex = Math.Max(0, run.stage.bossIndex);
        run.stage.bossZoneIndex = Math.Max(0, run.stage.bossZoneIndex);
        run.stage.bossZoneWaveTime = Math.Max(0, run.stage.bossZoneWaveTime);
        run.stage.rewards.RemoveAll(item => item is null || item.amount < 1 || !Table.Item_Ingame.ContainsKey(item.key));

        run.level.level = Math.Clamp(run.level.level, 1, Table.Const.max_ingame_character_level);
        run.level.exp = Math.Max(0, run.level.exp);

        run.skill.skillPoint = Math.Max(0, run.skill.skillPoint);
        run.skill.skills.RemoveAll(skill => skill is null || !IsValidSkill(skill.skillKey, skill.level));
        run.skill.skillSelections.RemoveAll(skill => skill is null || !IsValidSkill(skill.skillKey, skill.level));
        run.skill.bossmode_selections.RemoveAll(skill => skill is null || !IsValidSkill(skill.skillKey, skill.level));
        run.skill.prevLearnSkills.RemoveAll(key => !Table.Skill.ContainsKey(key));
        run.skill.skillBoxes.RemoveAll(rewards => rewards is < 1 or > 5);

        run.stageBuff.buffs.RemoveAll(key => !Table.StageBuff.ContainsKey(key));
        run.stageBuff.buffSelections.RemoveAll(key => !Table.StageBuff.ContainsKey(key));

        run.character.reviveAdCount = Math.Max(0, run.character.reviveAdCount);
        run.character.reviveCurrencyCount = Math.Max(0, run.character.reviveCurrencyCount);
        run.character.pcData.RemoveAll(hero => hero is null || !Table.Character.ContainsKey(hero.chrKey));
        if (run.character.pcData.Count > 0 && !run.character.pcData.Exists(hero => hero.isMain))
            run.character.pcData[0].isMain = true;
    }

    private static bool IsValidSkill(int key, int level) => Table.Skill.TryGetValue(key, out var info) && level >= 1 && level <= IngameSkillCache.GetMaxLevel(info);
}
