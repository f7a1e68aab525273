using Emberwatch.Server.Platform;
using Vey.Engine;
using Vey.Engine.Http;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>The platform services are under maintenance or fail in various ways.</summary>
public sealed class ServiceTests : Phone
{
    [Theory]
    [InlineData(null, false, false, false)]
    [InlineData(MaintenanceOf.OtherApps, false, false, false)]
    [InlineData(MaintenanceOf.EveryApp, false, true, true)]
    [InlineData(MaintenanceOf.EveryApp, true, true, false)]
    [InlineData(MaintenanceOf.ThisApp, false, true, true)]
    [InlineData(MaintenanceOf.ThisAppAlone, true, true, false)]
    public void A_maintenance_says_whom_it_concerns_and_whether_play_goes_on(MaintenanceOf? of, bool mayPlay, bool concerned, bool stops)
    {
        Notice = of is { } whom ? new MaintenanceNotice(whom, mayPlay, "New wood", "The fire is out for an hour.", "10:00", "11:00") : null;
        var found = Finish(TarnSdk.Inspection.CheckAsync());
        Assert.Equal((concerned, stops, concerned ? "New wood" : null), (found.Inspection, found.KillApp, found.Title));
    }

    [Fact]
    public void A_platform_that_refuses_to_tell_is_under_maintenance()
    {
        Notice = new MaintenanceNotice(MaintenanceOf.ThisAppAlone, true, "", "", "", "");
        Trouble = static path => path.StartsWith("/api/routine", StringComparison.Ordinal) ? Server.Platform.Trouble.Refuse("E1", "no") : null;
        var found = Finish(TarnSdk.Inspection.CheckAsync());
        Assert.True(found.Inspection && found.KillApp);
    }

    public static TheoryData<string, Trouble, Type?> Troubles => new()
    {
        { "refuses", Server.Platform.Trouble.Refuse("E101", "bad"), typeof(TarnApiException) },
        { "has a fault and says so", Server.Platform.Trouble.Answer(500, """{"result_code":"E500","error_message":"fault"}"""), typeof(TarnApiException) },
        { "is not there", Server.Platform.Trouble.Answer(404, ""), typeof(VeyHttpException) },
        { "breaks off", Server.Platform.Trouble.Break, typeof(VeyNetworkException) },
        { "says nothing", Server.Platform.Trouble.Silence, typeof(VeyTimeoutException) },
        { "talks rubbish", Server.Platform.Trouble.Answer(200, "<html>hello"), null },
        { "forgets the value", Server.Platform.Trouble.Answer(200, """{"result_code":"000"}"""), null },
    };

    [Theory]
    [MemberData(nameof(Troubles))]
    public void Whoever_can_t_log_in_now_can_later(string service, Trouble trouble, Type? error)
    {
        Assert.NotEmpty(service);
        var patience = Vey.Engine.Tarn.Service.TarnHttp.Patience;
        Vey.Engine.Tarn.Service.TarnHttp.Patience = TimeSpan.FromSeconds(1);
        try
        {
            Trouble = path => path.EndsWith("/login", StringComparison.Ordinal) ? trouble : null;
            var caught = Assert.ThrowsAny<Exception>(() => Finish(TarnSdk.Auth.LoginByFirebaseGuestAsync()));
            Assert.True(error is null || caught.GetType() == error, caught.ToString());
            Assert.False(TarnSdk.Auth.IsLogin);
            Trouble = null;
            Assert.True(Finish(TarnSdk.Auth.LoginByFirebaseGuestAsync()).Member.IsGuestLogin);
        }
        finally
        {
            Vey.Engine.Tarn.Service.TarnHttp.Patience = patience;
        }
    }
}
