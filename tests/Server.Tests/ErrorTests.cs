using Emberwatch.Engine;
using Emberwatch.Server.Calls;
using Grpc.Core;
using HVT;
using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto;

namespace Emberwatch.Server.Tests;

public sealed class ErrorTests : ServerTestBase
{
    private const string Retry = "notice_popup_title|{0}|button_common_retry|";

    [Theory]
    [InlineData(ErrorCode.InMaintenance, "retry", 1, "outgame_lobby_maintenance_title|outgame_lobby_maintenance_desc|button_common_restart|", "title")]
    [InlineData(ErrorCode.InFunctionMaintenance, null, 1, "outgame_lobby_maintenance_title|outgame_lobby_maintenance_desc|button_common_ok|", "title")]
    [InlineData(ErrorCode.AccountBan, "retry", 1, "title")]
    [InlineData(ErrorCode.ConditionInvalid, "retry", 1, "notice_popup_title|why|button_common_no|", "title")]
    [InlineData(ErrorCode.InternalServerError, "title", 1, "notice_popup_title|why\n(2002)|button_common_restart|", "title")]
    [InlineData(ErrorCode.BirthdayNotRegistered, "home", 1, "notice_popup_title|why\n(4988)|button_common_restart|", "title")]
    [InlineData(ErrorCode.OutdatedApp, "store", 1, "outgame_store_update_title|outgame_store_update_desc|outgame_store_update_button|", "https://store.example/game", "title")]
    [InlineData(ErrorCode.RequestLocked, "retry", 4, Retry, Retry, Retry, Retry)]
    [InlineData(ErrorCode.RequestLocked, "none", 4, Retry, Retry, Retry, Retry)]
    public void A_server_error_is_shown_to_the_player_and_aborts_the_call(ErrorCode code, string? action, int attempts, params string[] expected)
    {
        var callCount = 0;
        StartServer(Options with { FindSimulatedCallError = _ => { callCount++; return new CallException(code, action, "why"); } });
        Assert.Throws<ApiAbortException>(() => Finish(Api.Data.LoadMoneyAsync()));
        Assert.Equal(expected.Select(it => it.Replace("{0}", $"why\n({(int)code})", StringComparison.Ordinal)), ShownToPlayer);
        Assert.Equal(attempts, callCount);
    }

    [Theory]
    [InlineData(13, "no room left on the disk")]
    [InlineData(8, "may not write to its folder")]
    public void Disk_errors_are_described_to_the_player(int sqliteErrorCode, string expectedText)
    {
        StartServer(Options with { OnCallStep = (_, _) => throw new Microsoft.Data.Sqlite.SqliteException("", sqliteErrorCode) });
        Assert.Throws<ApiAbortException>(() => Finish(Api.Auth.CreateAsync("")));
        Assert.All(ShownToPlayer, it => Assert.Contains(expectedText, it, StringComparison.Ordinal));
    }

    [Fact]
    public void The_error_for_an_unrecoverable_purchase_is_left_to_the_caller()
    {
        StartServer(Options with { FindSimulatedCallError = static _ => new CallException(ErrorCode.RecoveryPurchaseTransactionNotFound, "title", "why") });
        var call = Finish(Api.Data.LoadMoneyAsync());
        Assert.Equal((null, "3025", "why"), (call.Response, call.Error!.Code, call.Error.Message));
        Assert.Empty(ShownToPlayer);
    }

    [Theory]
    [InlineData(StatusCode.Unavailable, 7, "Unavailable", "", "", "", "")]
    [InlineData(StatusCode.Internal, 1, "Internal", "title")]
    [InlineData(StatusCode.DeadlineExceeded, 4, "Timeout", "button_common_restart", "button_common_restart", "button_common_restart")]
    [InlineData(StatusCode.PermissionDenied, 4, "PermissionDenied", "", "", "", "")]
    public void A_call_that_fails_to_get_through_is_retried_before_an_error_is_shown(StatusCode status, int attempts, string name, params string[] actions)
    {
        var callCount = 0;
        StartServer();
        LogIn();
        StartServer(Options with { OnCallStep = (_, _) => { callCount++; throw new RpcException(new Status(status, "")); } });
        Assert.Throws<ApiAbortException>(() => Finish(Api.Data.LoadMoneyAsync()));
        Assert.Equal(attempts, callCount);
        Assert.Equal(
            actions is ["title"] ? [$"notice_popup_title|Error\n({name})|button_common_restart|", "title"]
                : actions.Select(action => $"notice_popup_title|Error\n({name})|button_common_retry|{action}"),
            ShownToPlayer);
    }

    /// <summary>The pass phrase alone doesn't protect the server, because empty messages can be read without it.</summary>
    [Theory]
    [InlineData(PassPhrase, "", false)]
    [InlineData(PassPhrase, "another", false)]
    [InlineData("", "another", true)]
    public void Only_clients_with_the_launch_token_get_an_account(string requiredToken, string sentToken, bool isAccepted)
    {
        StartServer(Options with { LaunchToken = requiredToken });
        NetSettings.Current.LaunchToken = sentToken;
        AnswerDialog = static () => throw new OperationCanceledException();
        var error = Record.Exception(static () => LogIn());
        Assert.Equal((isAccepted, isAccepted ? 0 : 1), (error is null, ShownToPlayer.Count(static it => it.Contains("PermissionDenied", StringComparison.Ordinal))));
    }

    [Fact]
    public void After_a_second_timeout_the_player_can_return_to_the_title()
    {
        StartServer();
        LogIn();
        StartServer(Options with { OnCallStep = static (_, _) => throw new RpcException(new Status(StatusCode.DeadlineExceeded, "")) });
        AnswerDialog = static () => false;
        Assert.Throws<ApiAbortException>(() => Finish(Api.Data.LoadMoneyAsync()));
        Assert.Equal(["notice_popup_title|Error\n(Timeout)|button_common_retry|button_common_restart", "title"], ShownToPlayer);
    }

    [Theory]
    [InlineData(1, 2)]
    [InlineData(0, 10)]
    public void A_retry_waits_in_game_time_but_not_forever_while_the_game_is_paused(float scale, float seconds)
    {
        var first = true;
        StartServer();
        LogIn();
        StartServer(Options with { OnCallStep = (_, _) => { if (first) { first = false; throw new RpcException(new Status(StatusCode.Unavailable, "")); } } });
        Time.Scale = scale;
        var startTime = Time.RealNow;
        GetResponse(Api.Data.LoadMoneyAsync());
        Assert.InRange(Time.RealNow - startTime, seconds, float.MaxValue);
    }

    [Fact]
    public void Calls_are_sent_one_at_a_time_and_in_order()
    {
        var order = new List<string>();
        StartServer();
        LogIn();
        StartServer(Options with { OnCallStep = (method, step) => { lock (order) if (step is CallStep.Started or CallStep.Committed) order.Add(method[5..] + step); } });
        using var cancellation = new CancellationTokenSource();
        var money = Api.Data.LoadMoneyAsync();
        var history = Api.Gift.ListHistoryAsync(cancellation.Token);
        var gifts = Api.Gift.ListAsync(GiftSortType.PostedDatetime, true);
        cancellation.Cancel();
        GetResponse(gifts);
        Assert.True(money.IsCompletedSuccessfully && history.IsCanceled);
        Assert.Equal(["Data/LoadMoneyStarted", "Data/LoadMoneyCommitted", "Gift/ListStarted", "Gift/ListCommitted"], order);
    }
}
