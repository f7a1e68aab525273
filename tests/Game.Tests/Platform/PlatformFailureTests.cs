using Emberwatch.Server.Platform;
using Vey.Engine;
using Vey.Engine.Http;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>The platform services are under maintenance or fail in various ways.</summary>
public sealed class PlatformFailureTests : ServiceTestBase
{
    [Theory]
    [InlineData(null, false, false, false)]
    [InlineData(MaintenanceScope.OtherApps, false, false, false)]
    [InlineData(MaintenanceScope.EveryApp, false, true, true)]
    [InlineData(MaintenanceScope.EveryApp, true, true, false)]
    [InlineData(MaintenanceScope.ThisApp, false, true, true)]
    [InlineData(MaintenanceScope.ThisAppAlone, true, true, false)]
    public void Maintenance_applies_to_the_given_apps_and_may_stop_the_game(MaintenanceScope? of, bool isPlayable, bool isAffected, bool isGameStopped)
    {
        Maintenance = of is { } affectedApps ? new MaintenanceNotice(affectedApps, isPlayable, "New wood", "The fire is out for an hour.", "10:00", "11:00") : null;
        var result = Finish(TarnSdk.Inspection.CheckAsync());
        Assert.Equal((isAffected, isGameStopped, isAffected ? "New wood" : null), (result.Inspection, result.KillApp, result.Title));
    }

    [Fact]
    public void If_the_maintenance_check_fails_the_platform_counts_as_under_maintenance()
    {
        Maintenance = new MaintenanceNotice(MaintenanceScope.ThisAppAlone, true, "", "", "", "");
        PlatformFailure = static path => path.StartsWith("/api/routine", StringComparison.Ordinal) ? Server.Platform.SimulatedFailure.RespondWithError("E1", "no") : null;
        var result = Finish(TarnSdk.Inspection.CheckAsync());
        Assert.True(result.Inspection && result.KillApp);
    }

    public static TheoryData<string, SimulatedFailure, Type?> Failures => new()
    {
        { "responds with an error code", Server.Platform.SimulatedFailure.RespondWithError("E101", "bad"), typeof(TarnApiException) },
        { "responds with status 500 and an error code", Server.Platform.SimulatedFailure.RespondWith(500, """{"result_code":"E500","error_message":"fault"}"""), typeof(TarnApiException) },
        { "responds with status 404", Server.Platform.SimulatedFailure.RespondWith(404, ""), typeof(VeyHttpException) },
        { "disconnects", Server.Platform.SimulatedFailure.Disconnection, typeof(VeyNetworkException) },
        { "doesn't respond", Server.Platform.SimulatedFailure.NoResponse, typeof(VeyTimeoutException) },
        { "responds with HTML", Server.Platform.SimulatedFailure.RespondWith(200, "<html>hello"), null },
        { "responds without a value", Server.Platform.SimulatedFailure.RespondWith(200, """{"result_code":"000"}"""), null },
    };

    [Theory]
    [MemberData(nameof(Failures))]
    public void A_login_succeeds_once_the_platform_works_again(string service, SimulatedFailure failure, Type? error)
    {
        Assert.NotEmpty(service);
        var previousTimeout = Vey.Engine.Tarn.Service.TarnHttp.Timeout;
        Vey.Engine.Tarn.Service.TarnHttp.Timeout = TimeSpan.FromSeconds(1);
        try
        {
            PlatformFailure = path => path.EndsWith("/login", StringComparison.Ordinal) ? failure : null;
            var caught = Assert.ThrowsAny<Exception>(() => Finish(TarnSdk.Auth.LoginByFirebaseGuestAsync()));
            Assert.True(error is null || caught.GetType() == error, caught.ToString());
            Assert.False(TarnSdk.Auth.IsLogin);
            PlatformFailure = null;
            Assert.True(Finish(TarnSdk.Auth.LoginByFirebaseGuestAsync()).Member.IsGuestLogin);
        }
        finally
        {
            Vey.Engine.Tarn.Service.TarnHttp.Timeout = previousTimeout;
        }
    }
}
