using System.Globalization;
using Emberwatch.Server.Calls;
using Qel.Common.Network;

namespace Emberwatch.Server.Tests;

public sealed class CrashTests : ServerTestBase
{
    [Fact]
    public void A_server_killed_at_any_moment_keeps_all_confirmed_saves()
    {
        var random = new Random(11);
        var confirmed = 0;
        StartServer();
        LogIn();
        GetResponse(Api.Data.SaveAsync([CreateDocument("Stage", "0")]));
        for (var round = 0; round < 4; round++)
        {
            StopServer();
            var port = KillableServer.GetFreePort();
            var server = KillableServer.Start(ServerFolder, PassPhrase, port);
            ConnectTo($"127.0.0.1:{port}");
            AnswerDialog = () => throw new OperationCanceledException("It is dead.");
            var end = Task.Delay(random.Next(400)).ContinueWith(_ => server.Dispose(), TaskScheduler.Default);
            try
            {
                while (true)
                {
                    GetResponse(Api.Data.SaveAsync([CreateDocument("Stage", $"{confirmed + 1}")]));
                    confirmed++;
                }
            }
            catch (OperationCanceledException)
            {
                Finish(end.ContinueWith(static _ => 0, TaskScheduler.Default));
            }
            AnswerDialog = static () => true;
            StartServer();
            Assert.InRange(int.Parse(GetResponse(Api.Data.LoadMainCategoryAsync(["Stage"])).LoadDataInfos.Single().Data, CultureInfo.InvariantCulture), confirmed, confirmed + 1);
            Assert.False(HasUnreportedDataLoss);
        }
    }

    [Theory]
    [InlineData("/api.Data/Save", CallStep.Started)]
    [InlineData("/api.Data/Save", CallStep.Executed)]
    [InlineData("/api.Data/Save", CallStep.ResponseStored)]
    [InlineData("/api.Data/Save", CallStep.Committed)]
    [InlineData("/api.Data/UpdateMoney", CallStep.Executed)]
    [InlineData("/api.Data/UpdateMoney", CallStep.ResponseStored)]
    [InlineData("/api.Data/UpdateMoney", CallStep.Committed)]
    public void A_server_killed_during_a_save_applies_each_change_exactly_once(string method, CallStep step)
    {
        // Data saved before the crash, which must survive it.
        StartServer();
        LogIn();
        GetResponse(Api.Data.SaveAsync([CreateDocument("Stage", "old"), CreateDocument("Mail", "kept")]));
        GetResponse(Api.Data.UpdateMoneyAsync(100, 0, 0, ""));
        StopServer();

        var port = KillableServer.GetFreePort();
        var first = KillableServer.Start(ServerFolder, PassPhrase, port, method, step);
        KillableServer? second = null;
        ConnectTo($"127.0.0.1:{port}");
        // The client asks the player only when its own retries have failed. The server is restarted before he answers.
        AnswerDialog = () =>
        {
            second ??= KillableServer.Start(ServerFolder, PassPhrase, port);
            return true;
        };
        try
        {
            GetResponse(Api.Data.SaveAsync([CreateDocument("Stage", "new"), CreateDocument("Character", "new")]));
            GetResponse(Api.Data.UpdateMoneyAsync(-30, 0, 0, ""));

            Assert.True(first.HasExited && second is not null);
            Assert.Equal(["kept", "new", "new"], GetResponse(Api.Data.LoadMainCategoryAsync(["Stage", "Mail", "Character"])).LoadDataInfos.Select(static it => it.Data).Order());
            Assert.Equal(70, GetTotalGems(GetResponse(Api.Data.LoadMoneyAsync())));
        }
        finally
        {
            first.Dispose();
            second?.Dispose();
        }
    }
}
