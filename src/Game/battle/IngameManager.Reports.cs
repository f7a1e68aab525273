using System.Globalization;
using System.Text;

namespace HVT;

public enum EIngameLogType
{
    StageStart = 0,
    CharDie = 1,
    BossStart = 2,
    BossEnd = 3,
}

/// <summary>Battle reports for developers, written to the log.</summary>
public sealed partial class IngameManager
{
    private const float ReportInterval = 60;

    /// <param name="killer">The monster that killed the hero. Ignored in boss reports, which describe the boss.</param>
    public void LogIngameData(EIngameLogType type, MonsterController? killer = null) =>
        Log.Info("Stage", FormatReport(type, type is EIngameLogType.BossStart or EIngameLogType.BossEnd ? Game.Current.CurBoss : killer));

    private static string FormatReport(EIngameLogType type, MonsterController? monster)
    {
        var (game, text) = (Game.Current, new StringBuilder());
        var hero = game.CurPlayer;
        var name = type.ToString();
        if (type is EIngameLogType.BossStart or EIngameLogType.BossEnd)
            name += game.BossReportName;
        Line($"<color=#00FF00>[Stage Log - {name}]</color>");
        Line($"LogType: {type}");
        Line($"Stage_key: {game.CurStage.key_number}");
        Line($"Time_Current : {ServerTime.Now:yyyy-MM-dd hh:mm:ss}");
        Line($"Time_Spend: {(int)game.GameTime}");
        Line($"");
        Line($"Char_Key: {hero.Info.key_number}");
        Line($"Char_Name: {hero.Info.Localized_Name}");
        Line($"Char_Reinforce: {Player.Character.GetCache(hero.Info.key_number)?.Level}");
        Line($"Char_Level_Outgame : {Player.OutgamePlayer.Level}");
        Line($"Char_Level_Ingame : {game.Level.Level}");
        Line($"Char_HP : {hero.Hp} / {hero.MaxHp}");
        Line($"Char_ATK : {hero.Status.GetValue(EStat.Damage)}");
        Line($"Char_Skill:");
        foreach (var skill in game.Skill.AllSkills)
            Line($"    Lv{skill.Level}.{skill.Info.Name_Localized}  {skill.Info.key_number}");
        if (monster is not null)
        {
            Line($"");
            Line($"Mon_Key: {monster.Info.key_number}");
            Line($"Mon_Name: {monster.Info.Localized_Name}");
            Line($"Mon_Level: {monster.Level}");
            Line($"Mon_HP: {monster.Hp} / {monster.MaxHp}");
            Line($"Mon_ATK : {monster.Status.GetValue(EStat.Damage)}");
        }
        return text.ToString();

        void Line(FormattableString line) => text.AppendLine(line.ToString(CultureInfo.InvariantCulture));
    }

    /// <summary>Logs the damage share of each attack skill once a minute until the scene ends.</summary>
    public async Task LogAttackStatisticPeriodically()
    {
        while (true)
        {
            await Async.Delay(ReportInterval, CTS.Token);
            var (game, total, text) = (Game.Current, DamageRecorder.GetTotalValue(), new StringBuilder());
            text.AppendLine("<color=#00FF00>============= 공격 로그 데미지 통계 : damage statistics =============</color>");
            text.AppendLine(CultureInfo.InvariantCulture, $"Stage {game.CurStage.chapter_num}-{game.CurStage.stage_num}");
            foreach (var skill in game.Skill.AttackSkills)
            {
                var damage = skill.Damage;
                text.AppendLine(CultureInfo.InvariantCulture, $"{skill.Info.Name_Localized}, Lv.{skill.Level}, {damage}, {(total > 0 ? damage / total : 0):p2}");
            }
            Log.Info("Stage", text.ToString());
        }
    }
}
