using Bramwick.Quest;

namespace HVT;

// The player's session: timers and listeners that run until the player logs out.
public static partial class Player
{
    private static CancellationTokenSource s_loginCancellation = new();

    /// <summary>Canceled when the game returns to the title or another login starts.</summary>
    public static CancellationToken Login => s_loginCancellation.Token;

    /// <summary>
    /// Runs an action every second until the player logs out. Uses scaled time, which stops while a battle is paused.
    /// </summary>
    public static void RunEverySecond(Action work) => RunRepeatedly(work, Login).Forget();

    public static void AddQuestListener(EQuestEvent questEvent, Action<Quest> listener)
    {
        QuestManager.AddQuestEvent(questEvent, listener);
        Login.Register(() => QuestManager.RemoveQuestEvent(questEvent, listener));
    }

    /// <summary>
    /// Ends the player's session: stops its timers and listeners, and closes the
    /// save so that it can't overwrite what the next login loads.
    /// </summary>
    public static void EndSession()
    {
        s_loginCancellation.Cancel();
        s_loginCancellation.Dispose();
        s_loginCancellation = new CancellationTokenSource();
        QuestManager.Instance?.Clear();
        ServerManager.DbContext?.Database.Close(); // not Player.DbContext, which isn't set while the save is loading
    }

    private static async Task RunRepeatedly(Action work, CancellationToken login)
    {
        while (true)
        {
            await Async.Delay(1, login);
            try
            {
                work();
            }
            catch (Exception error)
            {
                Log.Error("Player", error);
            }
        }
    }
}
