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
    private const float DamageReportInterval = 60;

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
        text.AppendLine($"<color=#00FF00>[Stage Log - {name}]</color>");
        text.AppendLine($"LogType: {type}");
        text.AppendLine($"Stage_key: {game.CurStage.key_number}");
        text.AppendLine($"Time_Current : {ServerTime.Now:yyyy-MM-dd hh:mm:ss}");
        text.AppendLine($"Time_Spend: {(int)game.GameTime}");
        text.AppendLine();
        text.AppendLine($"Char_Key: {hero.Info.key_number}");
        text.AppendLine($"Char_Name: {hero.Info.Localized_Name}");
        text.AppendLine($"Char_Reinforce: {Player.Character.GetCache(hero.Info.key_number)?.Level}");
        text.AppendLine($"Char_Level_Outgame : {Player.OutgamePlayer.Level}");
        text.AppendLine($"Char_Level_Ingame : {game.Level.Level}");
        text.AppendLine($"Char_HP : {hero.Hp} / {hero.MaxHp}");
        text.AppendLine($"Char_ATK : {hero.Status.GetValue(EStat.Damage)}");
        text.AppendLine("Char_Skill:");
        foreach (var skill in game.Skill.AllSkills)
            text.AppendLine($"    Lv{skill.Level}.{skill.Info.Name_Localized}  {skill.Info.key_number}");
        if (monster is not null)
        {
            text.AppendLine();
            text.AppendLine($"Mon_Key: {monster.Info.key_number}");
            text.AppendLine($"Mon_Name: {monster.Info.Localized_Name}");
            text.AppendLine($"Mon_Level: {monster.Level}");
            text.AppendLine($"Mon_HP: {monster.Hp} / {monster.MaxHp}");
            text.AppendLine($"Mon_ATK : {monster.Status.GetValue(EStat.Damage)}");
        }
        return text.ToString();
    }

    /// <summary>Logs the damage share of each attack skill once a minute until the scene ends.</summary>
    public async Task LogAttackStatisticPeriodically()
    {
        while (true)
        {
            await Async.Delay(DamageReportInterval, CTS.Token);
            var (game, total, text) = (Game.Current, DamageRecorder.GetTotalValue(), new StringBuilder());
            text.AppendLine("<color=#00FF00>============= 공격 로그 데미지 통계 : damage statistics =============</color>");
            text.AppendLine($"Stage {game.CurStage.chapter_num}-{game.CurStage.stage_num}");
            foreach (var skill in game.Skill.AttackSkills)
            {
                var damage = skill.Damage;
                text.AppendLine($"{skill.Info.Name_Localized}, Lv.{skill.Level}, {damage}, {(total > 0 ? damage / total : 0):p2}");
            }
            Log.Info("Stage", text.ToString());
        }
    }
}
