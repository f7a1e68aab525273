/*
 * Tests the saved battle from file to game state, using BattleStateFixture for a battle without a
 * scene. Data flows from IngamePlayer.DbContext through Save into the file, back through Load, and
 * into the game's parts through RecreateState. RunValidator stands between loading and resuming
 * and removes what the tables don't support. The file's location is shared by the tests through
 * Path.
 */
using System.Text;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

public sealed class SavedBattleTests : IDisposable
{
    private readonly BattleStateFixture _battle = new();

    private static string Path => Storage.GetPath("Data_Player1.bytes");

    public void Dispose() => _battle.Dispose();

    [Fact]
    public void The_save_file_keeps_its_format()
    {
        // Replaces the fixture's own data, so the expected text depends on nothing but the values
        // given here.
        IngamePlayer.DbContext = new IngameDbContext
        {
            stage = { stageKey = 41001, kill = 12, rewards = { new ItemSaveData { key = 250002, amount = 5 } } },
            skill = { skills = { new SkillData { skillKey = 61001, level = 2 } }, prevLearnSkills = { 7, 9 } },
            character = { posX = 3.25f, pcData = { new IngamePcData { chrKey = 30001, hp = 80, isMain = true } } },
        };
        IngamePlayer.Data.Save();
        // The whole text is compared, so renaming, adding or reordering a saved field breaks this
        // test, and with it the reading of existing saves. Numbers are wrapped in an object with a
        // Value, while isMain and the position are written plainly.
        var json = ("{'stage':{'stageKey':{'Value':41001},'kill':{'Value':12},'bossZoneIndex':{'Value':0},'bossZoneWaveTime':{'Value':0},'bossIndex':{'Value':0},'bossRaidSeason':null,'rewards':[{'key':{'Value':250002},'amount':{'Value':5}}]},"
            + "'level':{'level':{'Value':1},'exp':{'Value':0}},"
            + "'skill':{'skillAcceptCount':{'Value':0},'skillPoint':{'Value':0},'skillSelections':[],'bossmode_selections':[],'skills':[{'skillKey':{'Value':61001},'level':{'Value':2}}],'prevLearnSkills':[{'Value':7},{'Value':9}],'skillBoxes':[],'skillRerollCnt':{'Value':0},'skillRerollAdCnt':{'Value':0},'skillRerollFreeCnt':{'Value':0}},"
            + "'stageBuff':{'buffRerollCount':{'Value':0},'buffSelections':[],'buffs':[]},"
            + "'character':{'reviveAdCount':{'Value':0},'reviveCurrencyCount':{'Value':0},'posX':{'Value':3.25},'posY':{'Value':0.0},'pcData':[{'chrKey':{'Value':30001},'hp':{'Value':80},'isMain':true,'position':{'x':0.0,'y':0.0}}]}}").Replace('\'', '"');
        // The two computed bytes are the text's length in groups of 7 bits, lowest group first;
        // the high bit of the first says that another follows. For 1200 characters they are 176
        // and 9, since 1200 = 9 * 128 + 48.
        byte[] header = [0, 1, 0, 0, 0, 255, 255, 255, 255, 1, 0, 0, 0, 0, 0, 0, 0, 6, 1, 0, 0, 0, (byte)(json.Length & 127 | 128), (byte)(json.Length >> 7)];
        // The closing byte 11 follows the text directly, and nothing may come after it.
        Assert.Equal([.. header, .. Encoding.UTF8.GetBytes(json), 11], File.ReadAllBytes(Path));
    }

    [Fact]
    public void A_restart_restores_the_whole_battle()
    {
        _battle.Skill.AddPoint(2);
        _battle.Skill.AcceptSelection(_battle.Skill.GetCurrentSelections()[0]);
        _battle.Game.Stage.AddReward_Gold(35);
        _battle.Game.Stage.AddReward_ResearchPoint(6);
        // With addCount false the 5 pieces don't enter the item count, which is why RewardItems is
        // expected to be 4 and not 9.
        _battle.Game.Stage.AddReward_Item(250018, 5, addCount: false); // gems
        _battle.Game.Stage.AddReward_Item(250008, 4, addCount: true);
        _battle.Game.Level.AddExp(4);
        var before = IngameData.ToJson(IngamePlayer.DbContext!);
        // Stored as a list of values, since the skill objects themselves are replaced by
        // RecreateState.
        var skills = _battle.Skill.AllSkills.Select(it => (it.Info, it.Level)).ToList();
        IngamePlayer.Data.Save();

        HeadlessHost.RunUntilCompleted(IngamePlayer.Data.Load());
        // Comparing the JSON shows that saving and loading lose nothing; the checks after
        // RecreateState show that the game's parts also pick it up.
        Assert.Equal(before, IngameData.ToJson(IngamePlayer.DbContext!));
        _battle.RecreateState();
        Assert.Equal(skills, _battle.Skill.AllSkills.Select(it => (it.Info, it.Level)));
        Assert.Equal((35, 6, 4), (_battle.Game.Stage.RewardGold, _battle.Game.Stage.RewardResearchPoint, _battle.Game.Stage.RewardItems));
        // Of the 4 experience points, 3 are used up by the first level.
        Assert.Equal((2, 1), (_battle.Game.Level.Level, _battle.Game.Level.Exp));
    }

    [Theory]
    [InlineData("{\"stage\":{\"kill\":{\"Value\":\"many\"}}}")]
    [InlineData("no json")]
    public void An_unreadable_save_is_moved_away_and_logged(string text)
    {
        // The first round has a readable file around bad text, the second a file that is no such
        // container at all. Both must end in the same way, without an exception.
        AppUtil.SaveBinaryFile(text, IngameData.FileName);
        AssertUnreadable();
        File.WriteAllBytes(Path, [1, 2, 3]);
        AssertUnreadable();

        static void AssertUnreadable()
        {
            using var log = new LogRecorder();
            HeadlessHost.RunUntilCompleted(IngamePlayer.Data.Load());
            Assert.Null(IngamePlayer.DbContext);
            // The bad file must be gone from its place, so the next start doesn't stumble over it
            // again.
            Assert.False(File.Exists(Path));
            Assert.Single(log.Lines);
        }
    }

    [Fact]
    public void Missing_records_get_the_values_of_a_new_battle()
    {
        // The text mixes three cases: an unknown entry, a section that is null and sections that
        // are absent. None of them may stop the known stage key from being read.
        var run = IngameData.FromJson("""{"stage":{"stageKey":{"Value":41002},"later":{"a":[1]}},"skill":null}""")!;
        Assert.Equal((41002, 1, 0, 0), (run.stage.stageKey, run.level.level, run.skill.skills.Count, run.stageBuff.buffs.Count));
    }

    [Fact]
    public void A_resumed_battle_loses_entries_that_are_missing_from_the_tables()
    {
        var run = new IngameDbContext
        {
            stage = { stageKey = 41001, rewards = { new() { key = 1, amount = 9 }, new() { key = 250018, amount = -5 }, new() { key = 250002, amount = 10 } } },
            level = { level = -3 },
            skill = { skills = { new() { skillKey = 61001, level = 99 }, new() { skillKey = 61001, level = 5 }, new() { skillKey = 5, level = 1 } } },
            character = { pcData = { new() { chrKey = 1 }, new() { chrKey = 30002 } } },
        };
        // Works on the object in place, so the checks read the same instance.
        RunValidator.RemoveInvalidData(run);
        Assert.Equal([250002], run.stage.rewards.Select(it => it.key));
        // Both entries name skill 61001; the one with the impossible level 99 is removed, and
        // level 5 stays.
        Assert.Equal([5], run.skill.skills.Select(it => it.level));
        // Neither saved character is marked as main, so the survivor takes that role; a battle
        // needs one.
        Assert.Equal((1, 30002, true), (run.level.level, run.character.pcData[0].chrKey, run.character.pcData[0].isMain));
        // An unknown stage can't be repaired by removing entries, so the whole battle is refused.
        Assert.False(RunValidator.CanResume(new IngameDbContext { stage = { stageKey = 1 } }));
    }

    [Fact]
    public void Removing_the_saved_battle_deletes_its_file()
    {
        IngamePlayer.Data.Save();
        // The file has to exist first for its removal to mean anything.
        Assert.True(File.Exists(Path));
        IngamePlayer.Data.RemoveData();
        Assert.False(File.Exists(Path));
    }
}
