using System.Globalization;
using Emberwatch.Server.Calls;
using Qel.Common.Network;

namespace Emberwatch.Server.Tests;

public sealed class CrashTests : Services
{
    [Fact]
    public void A_server_killed_at_any_moment_keeps_whatever_it_confirmed()
    {
        var chance = new Random(11);
        var confirmed = 0;
        Serve();
        LogIn();
        Reply(Api.Data.SaveAsync([Document("Stage", "0")]));
        for (var round = 0; round < 4; round++)
        {
            Stop();
            var port = MortalServer.FreePort();
            var server = MortalServer.Start(ServerFolder, PassPhrase, port);
            ConnectTo($"127.0.0.1:{port}");
            Answer = () => throw new OperationCanceledException("It is dead.");
            var end = Task.Delay(chance.Next(400)).ContinueWith(_ => server.Dispose(), TaskScheduler.Default);
            try
            {
                while (true)
                {
                    Reply(Api.Data.SaveAsync([Document("Stage", $"{confirmed + 1}")]));
                    confirmed++;
                }
            }
            catch (OperationCanceledException)
            {
                Finish(end.ContinueWith(static _ => 0, TaskScheduler.Default));
            }
            Answer = static () => true;
            Serve();
            Assert.InRange(int.Parse(Reply(Api.Data.LoadMainCategoryAsync(["Stage"])).LoadDataInfos.Single().Data, CultureInfo.InvariantCulture), confirmed, confirmed + 1);
            Assert.False(HasLostSomething);
        }
    }

    [Theory]
    [InlineData("/api.Data/Save", CallStep.Begun)]
    [InlineData("/api.Data/Save", CallStep.Changed)]
    [InlineData("/api.Data/Save", CallStep.Kept)]
    [InlineData("/api.Data/Save", CallStep.Committed)]
    [InlineData("/api.Data/UpdateMoney", CallStep.Changed)]
    [InlineData("/api.Data/UpdateMoney", CallStep.Kept)]
    [InlineData("/api.Data/UpdateMoney", CallStep.Committed)]
    public void A_server_killed_during_a_save_loses_nothing_and_doubles_nothing(string method, CallStep step)
    {
        // Data saved before the crash, which must survive it.
        Serve();
        LogIn();
        Reply(Api.Data.SaveAsync([Document("Stage", "old"), Document("Mail", "kept")]));
        Reply(Api.Data.UpdateMoneyAsync(100, 0, 0, ""));
        Stop();

        var port = MortalServer.FreePort();
        var first = MortalServer.Start(ServerFolder, PassPhrase, port, method, step);
        MortalServer? second = null;
        ConnectTo($"127.0.0.1:{port}");
        // The client asks the player only when its own retries have failed. The server is restarted before he answers.
        Answer = () =>
        {
            second ??= MortalServer.Start(ServerFolder, PassPhrase, port);
            return true;
        };
        try
        {
            Reply(Api.Data.SaveAsync([Document("Stage", "new"), Document("Character", "new")]));
            Reply(Api.Data.UpdateMoneyAsync(-30, 0, 0, ""));

            Assert.True(first.IsDead && second is not null);
            Assert.Equal(["kept", "new", "new"], Reply(Api.Data.LoadMainCategoryAsync(["Stage", "Mail", "Character"])).LoadDataInfos.Select(static it => it.Data).Order());
            Assert.Equal(70, Dia(Reply(Api.Data.LoadMoneyAsync())));
        }
        finally
        {
            first.Dispose();
            second?.Dispose();
        }
    }
}
