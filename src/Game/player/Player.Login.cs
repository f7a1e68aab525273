using Bramwick.Quest;

namespace HVT;

// What runs by itself for the player belongs to his login and ends with it.
public static partial class Player
{
    private static CancellationTokenSource s_login = new();

    /// <summary>Ends when the next login begins or the game goes back to its title.</summary>
    public static CancellationToken Login => s_login.Token;

    /// <summary>Works each second of the world's time, which stands still while a battle is paused.</summary>
    public static void EverySecond(Action work) => Repeat(work, Login).Forget();

    public static void Listen(EQuestEvent questEvent, Action<Quest> listener)
    {
        QuestManager.AddQuestEvent(questEvent, listener);
        Login.Register(() => QuestManager.RemoveQuestEvent(questEvent, listener));
    }

    /// <summary>The way back to the title begins: clocks stop, and nothing writes over what the next login will find.</summary>
    public static void Leave()
    {
        s_login.Cancel();
        s_login.Dispose();
        s_login = new CancellationTokenSource();
        QuestManager.Instance?.Clear();
        ServerManager.DbContext?.Database.Close(); // also one that is still being read
    }

    private static async Task Repeat(Action work, CancellationToken login)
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
