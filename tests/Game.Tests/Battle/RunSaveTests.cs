/*
 * Tests how a battle is written to its file, read back and cleaned of entries that can't be used.
 * The Run fixture supplies the static IngamePlayer.DbContext, which Save writes and Load replaces.
 * Loading alone doesn't rebuild the battle: Run.Begin has to follow, as it creates the game's
 * parts from the loaded data. The tests look at the bytes, the JSON text and the rebuilt state.
 */
using System.Text;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

public sealed class RunSaveTests : IDisposable
{
    private readonly Run _run = new();

    private static string Path => Storage.PathOf("Data_Player1.bytes");

    public void Dispose() => _run.Dispose();

    [Fact]
    public void The_file_has_its_fixed_form()
    {
        // Only some fields are set; the others must appear in the file with their defaults, such
        // as level 1.
        IngamePlayer.DbContext = new IngameDbContext
        {
            stage = { stageKey = 41001, kill = 12, rewards = { new ItemSaveData { key = 250002, amount = 5 } } },
            skill = { skills = { new SkillData { skillKey = 61001, level = 2 } }, prevLearnSkills = { 7, 9 } },
            character = { posX = 3.25f, pcData = { new IngamePcData { chrKey = 30001, hp = 80, isMain = true } } },
        };
        IngamePlayer.Data.Save();
        // Single quotes keep the text readable and are turned into double quotes at the end, so no
        // value may contain one.
        var json = ("{'stage':{'stageKey':{'Value':41001},'kill':{'Value':12},'bossZoneIndex':{'Value':0},'bossZoneWaveTime':{'Value':0},'bossIndex':{'Value':0},'bossRaidSeason':null,'rewards':[{'key':{'Value':250002},'amount':{'Value':5}}]},"
            + "'level':{'level':{'Value':1},'exp':{'Value':0}},"
            + "'skill':{'skillAcceptCount':{'Value':0},'skillPoint':{'Value':0},'skillSelections':[],'bossmode_selections':[],'skills':[{'skillKey':{'Value':61001},'level':{'Value':2}}],'prevLearnSkills':[{'Value':7},{'Value':9}],'skillBoxes':[],'skillRerollCnt':{'Value':0},'skillRerollAdCnt':{'Value':0},'skillRerollFreeCnt':{'Value':0}},"
            + "'stageBuff':{'buffRerollCount':{'Value':0},'buffSelections':[],'buffs':[]},"
            + "'character':{'reviveAdCount':{'Value':0},'reviveCurrencyCount':{'Value':0},'posX':{'Value':3.25},'posY':{'Value':0.0},'pcData':[{'chrKey':{'Value':30001},'hp':{'Value':80},'isMain':true,'position':{'x':0.0,'y':0.0}}]}}").Replace('\'', '"');
        // The last two bytes of the head hold the length of the text, the low 7 bits first with
        // the high bit set. A length of 1000 gives 232 and 7, as 1000 = 7 * 128 + 104. This form
        // fits lengths from 128 to 16383, and counting characters is enough because the text is
        // plain ASCII.
        byte[] head = [0, 1, 0, 0, 0, 255, 255, 255, 255, 1, 0, 0, 0, 0, 0, 0, 0, 6, 1, 0, 0, 0, (byte)(json.Length & 127 | 128), (byte)(json.Length >> 7)];
        Assert.Equal([.. head, .. Encoding.UTF8.GetBytes(json), 11], File.ReadAllBytes(Path));
    }

    [Fact]
    public void A_restart_brings_everything_back()
    {
        _run.Skill.AddPoint(2);
        _run.Skill.AcceptSelection(_run.Skill.GetCurrentSelections()[0]);
        _run.Game.Stage.AddReward_Gold(35);
        _run.Game.Stage.AddReward_Item(250008, 4, addCount: true);
        _run.Game.Level.AddExp(4);
        // Taken before saving, as Load puts other data into DbContext.
        var before = IngameData.ToJson(IngamePlayer.DbContext!);
        // ToList makes a copy now; a lazy query would read the skills only after the restart and
        // compare them with themselves.
        var skills = _run.Skill.AllSkills.Select(it => (it.Info, it.Level)).ToList();
        IngamePlayer.Data.Save();

        HeadlessHost.Finish(IngamePlayer.Data.Load());
        Assert.Equal(before, IngameData.ToJson(IngamePlayer.DbContext!));
        // Recreates the game's parts, so the values below come from the file and not from objects
        // that lived on.
        _run.Begin();
        Assert.Equal(skills, _run.Skill.AllSkills.Select(it => (it.Info, it.Level)));
        // The first level takes 3 experience points, so 4 of them lead to level 2 with 1 left.
        Assert.Equal((35, 4, 2, 1), (_run.Game.Stage.RewardGold, _run.Game.Stage.RewardItems, _run.Game.Level.Level, _run.Game.Level.Exp));
    }

    [Theory]
    [InlineData("{\"stage\":{\"kill\":{\"Value\":\"many\"}}}")]
    [InlineData("no json")]
    public void A_save_that_cannot_be_read_is_put_aside(string text)
    {
        // Here the file itself is well formed and only its text is wrong: a word in place of a
        // number, or no JSON at all. The three bytes written further down break the file form too.
        AppUtil.SaveBinaryFile(text, IngameData.FileName);
        CannotBeRead();
        File.WriteAllBytes(Path, [1, 2, 3]);
        CannotBeRead();

        static void CannotBeRead()
        {
            // A new catcher for each attempt, so that exactly one line per failed load can be
            // expected.
            using var log = new LogCatcher();
            HeadlessHost.Finish(IngamePlayer.Data.Load());
            Assert.Null(IngamePlayer.DbContext);
            Assert.False(File.Exists(Path));
            Assert.Single(log.Lines);
        }
    }

    [Fact]
    public void Missing_sections_are_those_of_a_new_run()
    {
        var run = IngameData.FromJson("""{"stage":{"stageKey":{"Value":41002},"later":{"a":[1]}},"skill":null}""")!;
        // The absent level section starts at level 1, the null skill section becomes an empty one,
        // and the unknown entry "later" is ignored.
        Assert.Equal((41002, 1, 0, 0), (run.stage.stageKey, run.level.level, run.skill.skills.Count, run.stageBuff.buffs.Count));
    }

    [Fact]
    public void A_resumed_run_loses_what_the_tables_do_not_know()
    {
        var run = new IngameDbContext
        {
            stage = { stageKey = 41001, rewards = { new() { key = 1, amount = 9 }, new() { key = 250018, amount = -5 }, new() { key = 250002, amount = 10 } } },
            level = { level = -3 },
            skill = { skills = { new() { skillKey = 61001, level = 99 }, new() { skillKey = 61001, level = 5 }, new() { skillKey = 5, level = 1 } } },
            character = { pcData = { new() { chrKey = 1 }, new() { chrKey = 30002 } } },
        };
        RunCheck.DropUnknown(run);
        // Key 1 is not in the tables and -5 is no valid amount, so a single reward is left.
        Assert.Equal([250002], run.stage.rewards.Select(it => it.key));
        // The entry with level 99 goes before duplicates matter, so the second one for the same
        // skill survives.
        Assert.Equal([5], run.skill.skills.Select(it => it.level));
        // A level below 1 is raised to 1. As the unknown character is dropped, the remaining one
        // becomes the main one.
        Assert.Equal((1, 30002, true), (run.level.level, run.character.pcData[0].chrKey, run.character.pcData[0].isMain));
        Assert.False(RunCheck.CanResume(new IngameDbContext { stage = { stageKey = 1 } }));
    }

    [Fact]
    public void A_removed_run_leaves_no_file()
    {
        IngamePlayer.Data.Save();
        // Makes sure there was a file at all, or the last check would prove nothing.
        Assert.True(File.Exists(Path));
        IngamePlayer.Data.RemoveData();
        Assert.False(File.Exists(Path));
    }
}
