using Emberwatch.Engine;
using Emberwatch.Server.Calls;
using Grpc.Core;
using HVT;
using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto;

namespace Emberwatch.Server.Tests;

public sealed class ErrorTests : Services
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
    public void A_refusal_tells_the_player_and_ends_the_call(ErrorCode code, string? action, int attempts, params string[] seen)
    {
        var asked = 0;
        Serve(Options with { Refuse = _ => { asked++; return new Refusal(code, action, "why"); } });
        Assert.Throws<ApiAbortException>(() => Finish(Api.Data.LoadMoneyAsync()));
        Assert.Equal(seen.Select(it => it.Replace("{0}", $"why\n({(int)code})", StringComparison.Ordinal)), Seen);
        Assert.Equal(attempts, asked);
    }

    [Theory]
    [InlineData(13, "no room left on the disk")]
    [InlineData(8, "may not write to its folder")]
    public void A_disk_that_refuses_is_named(int fault, string words)
    {
        Serve(Options with { AtStep = (_, _) => throw new Microsoft.Data.Sqlite.SqliteException("", fault) });
        Assert.Throws<ApiAbortException>(() => Finish(Api.Auth.CreateAsync("")));
        Assert.All(Seen, it => Assert.Contains(words, it, StringComparison.Ordinal));
    }

    [Fact]
    public void A_purchase_that_cannot_be_recovered_is_the_callers_business()
    {
        Serve(Options with { Refuse = static _ => new Refusal(ErrorCode.RecoveryPurchaseTransactionNotFound, "title", "why") });
        var call = Finish(Api.Data.LoadMoneyAsync());
        Assert.Equal((null, "3025", "why"), (call.Response, call.Error!.Code, call.Error.Message));
        Assert.Empty(Seen);
    }

    [Theory]
    [InlineData(StatusCode.Unavailable, 7, "Unavailable", "", "", "", "")]
    [InlineData(StatusCode.Internal, 1, "Internal", "title")]
    [InlineData(StatusCode.DeadlineExceeded, 4, "Timeout", "button_common_restart", "button_common_restart", "button_common_restart")]
    [InlineData(StatusCode.PermissionDenied, 4, "PermissionDenied", "", "", "", "")]
    public void A_call_that_does_not_get_through_is_repeated_before_the_player_hears_of_it(StatusCode status, int attempts, string name, params string[] ways)
    {
        var asked = 0;
        Serve();
        LogIn();
        Serve(Options with { AtStep = (_, _) => { asked++; throw new RpcException(new Status(status, "")); } });
        Assert.Throws<ApiAbortException>(() => Finish(Api.Data.LoadMoneyAsync()));
        Assert.Equal(attempts, asked);
        Assert.Equal(
            ways is ["title"] ? [$"notice_popup_title|Error\n({name})|button_common_restart|", "title"]
                : ways.Select(way => $"notice_popup_title|Error\n({name})|button_common_retry|{way}"),
            Seen);
    }

    /// <summary>The pass phrase alone doesn't protect the server, because empty messages can be read without it.</summary>
    [Theory]
    [InlineData(PassPhrase, "", false)]
    [InlineData(PassPhrase, "another", false)]
    [InlineData("", "another", true)]
    public void Only_who_brings_the_servers_word_gets_an_account(string asked, string brought, bool isLetIn)
    {
        Serve(Options with { DoorWord = asked });
        NetSettings.Current.DoorWord = brought;
        Answer = static () => throw new OperationCanceledException();
        var error = Record.Exception(static () => LogIn());
        Assert.Equal((isLetIn, isLetIn ? 0 : 1), (error is null, Seen.Count(static it => it.Contains("PermissionDenied", StringComparison.Ordinal))));
    }

    [Fact]
    public void After_a_second_time_out_the_player_may_go_back_to_the_title()
    {
        Serve();
        LogIn();
        Serve(Options with { AtStep = static (_, _) => throw new RpcException(new Status(StatusCode.DeadlineExceeded, "")) });
        Answer = static () => false;
        Assert.Throws<ApiAbortException>(() => Finish(Api.Data.LoadMoneyAsync()));
        Assert.Equal(["notice_popup_title|Error\n(Timeout)|button_common_retry|button_common_restart", "title"], Seen);
    }

    [Theory]
    [InlineData(1, 2)]
    [InlineData(0, 10)]
    public void A_repeat_waits_in_game_time_but_not_for_ever_when_the_world_stands_still(float scale, float seconds)
    {
        var first = true;
        Serve();
        LogIn();
        Serve(Options with { AtStep = (_, _) => { if (first) { first = false; throw new RpcException(new Status(StatusCode.Unavailable, "")); } } });
        Time.Scale = scale;
        var began = Time.RealNow;
        Reply(Api.Data.LoadMoneyAsync());
        Assert.InRange(Time.RealNow - began, seconds, float.MaxValue);
    }

    [Fact]
    public void Calls_run_one_after_the_other_in_the_order_they_were_made()
    {
        var order = new List<string>();
        Serve();
        LogIn();
        Serve(Options with { AtStep = (method, step) => { lock (order) if (step is CallStep.Begun or CallStep.Committed) order.Add(method[5..] + step); } });
        using var impatient = new CancellationTokenSource();
        var money = Api.Data.LoadMoneyAsync();
        var given = Api.Gift.ListHistoryAsync(impatient.Token);
        var gifts = Api.Gift.ListAsync(GiftSortType.PostedDatetime, true);
        impatient.Cancel();
        Reply(gifts);
        Assert.True(money.IsCompletedSuccessfully && given.IsCanceled);
        Assert.Equal(["Data/LoadMoneyBegun", "Data/LoadMoneyCommitted", "Gift/ListBegun", "Gift/ListCommitted"], order);
    }
}
