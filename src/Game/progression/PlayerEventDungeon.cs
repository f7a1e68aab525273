/*
 * Pairs each daily stage of the stage table with its saved record, and shows an alert while a
 * dungeon on its target day has plays left. Init builds the list; a day change resets the play
 * counts first and then checks the alert, which depends on them.
 */
namespace HVT;

/// <summary>The dungeons that are open on certain days of the week.</summary>
public sealed class PlayerEventDungeon
{
    private readonly List<EventDungeonCache> m_caches = [];

    public void Init()
    {
        var records = Player.DbContext.Event_dungeon;
        foreach (var stage in Table.Stage.Values)
        {
            if (stage.stage_type is not (EStageType.daily_main or EStageType.daily))
                continue;
            // A stage without a record gets a new one in the save, so that its cache has a record
            // to work with.
            if (!records.TryGetValue(stage.key_number, out var record))
                records.Add(record = new EventDungeonData { key = stage.key_number });
            m_caches.Add(new EventDungeonCache(stage, record));
        }
        Player.Time.RegisterDayListener(EChangeTimeType.Day, OnDayChanged);
        UpdateAlert();
    }

    public List<EventDungeonCache> GetAllCaches() => m_caches;

    public void UpdateAlert() =>
        AlertManager.SetAlert(eAlertType.Dungeon, m_caches.Exists(static dungeon => dungeon.IsTargetDay() && dungeon.LeftCount > 0));

    public void OnDayChanged(DateTime now)
    {
        m_caches.ForEach(static dungeon => dungeon.ResetPlayCount());
        UpdateAlert();
    }
}
