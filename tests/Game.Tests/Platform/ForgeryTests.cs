using System.Net;
using Newtonsoft.Json.Linq;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>The services must reject forged tokens, receipts and requests, whatever a manipulated client sends.</summary>
public sealed class ForgeryTests : Phone
{
    private const int NoEntry = 1001;
    private const int FalseReceipt = 2002;

    [Fact]
    public void What_proves_one_thing_proves_no_other()
    {
        var mine = Ask("/identity/anonymous")!;
        var other = Ask("/identity/anonymous")!;
        var google = Ask("/providers/google/signin", ("account", "104110001"), ("client_id", "c"))!;
        var token = (string)mine["id_token"]!;
        Assert.Equal(NoEntry, LogIn((string)google["id_token"]!));
        Assert.Equal(NoEntry, LogIn((string)mine["refresh_token"]!));
        Assert.Equal(NoEntry, LogIn(token[..^2] + (token.EndsWith("AA", StringComparison.Ordinal) ? "BB" : "AA")));
        Assert.Equal(NoEntry, LogIn(token.Split('.')[0] + "." + ((string)other["id_token"]!).Split('.')[1] + "." + token.Split('.')[2]));
        Assert.Equal(NoEntry, LogIn(""));
        Assert.Equal(0, LogIn(token));
        Assert.NotEqual(0, Refusal("/identity/signin", ("provider", "google.com"), ("token", token)));
        Assert.NotEqual(0, Refusal("/identity/link", ("refresh_token", token), ("provider", "google.com"), ("token", (string)google["id_token"]!)));

        static int LogIn(string proof) => Refusal("/api/accounts/v3/firebase/login",
            ("app_id", "1002"), ("app_key", PlatformSettings.Current.AppKey), ("app_secret", PlatformSettings.Current.AppSecret), ("provider", "GUEST"), ("provider_jwt", proof));
    }

    [Fact]
    public void A_receipt_pays_for_what_it_says()
    {
        (string, string?)[] order = [("account", "me"), ("product", "emberwatch.starter"), ("member", "1")];
        Assert.NotEqual(0, Refusal("/store/buy", order)); // an account name alone, without an access token
        var login = Finish(TarnSdk.Auth.LoginByFirebaseGuestAsync());
        var bought = Ask("/store/buy", [.. order, ("access_token", login.AccessToken)])!;
        var receipt = (string)bought["receipt"]!;
        Assert.Equal(FalseReceipt, Refusal("/billing/engine/iap/verify", ("receipt", receipt), ("storeId", "emberwatch.smith")));
        Assert.Equal(FalseReceipt, Refusal("/billing/engine/iap/verify", ("receipt", receipt + "x"), ("storeId", "emberwatch.starter")));
        Assert.Equal(FalseReceipt, Refusal("/billing/engine/iap/verify", ("receipt", ""), ("storeId", "emberwatch.starter")));
        var first = Ask("/billing/engine/iap/verify", ("receipt", receipt), ("storeId", "emberwatch.starter"));
        Assert.Equal(first, Ask("/billing/engine/iap/verify", ("receipt", receipt), ("storeId", "emberwatch.starter")), JToken.EqualityComparer!);
    }

    /// <summary>
    /// Any program on the machine can connect to the local services. They only accept calls with the launch token.
    /// </summary>
    [Theory]
    [InlineData("/store/buy")]
    [InlineData("/providers/google/signin")]
    [InlineData("/identity/anonymous")]
    [InlineData("/api/accounts/v3/firebase/login")]
    [InlineData("/api/mobile/global/terms")]
    [InlineData("/providers/apple/authorize")]
    [InlineData("/terms.html")]
    public void Only_the_game_that_started_them_gets_in(string path)
    {
        using var stranger = new HttpClient(new SocketsHttpHandler { UseProxy = false, SslOptions = { RemoteCertificateValidationCallback = static (_, _, _, _) => true } });
        foreach (var word in new[] { null, "", "word", NetSettings.Current.DoorWord[1..] })
        {
            using var call = new HttpRequestMessage(HttpMethod.Post, PlatformSettings.Home + path) { Content = new StringContent("account=104110001&product=emberwatch.starter&member=1") };
            if (word is not null)
                call.Headers.Add(LocalServices.DoorHeader, word);
            using var answer = stranger.Send(call);
            Assert.Equal(HttpStatusCode.Forbidden, answer.StatusCode);
        }
    }

    private static JToken? Ask(string path, params (string, string?)[] fields) => Finish(DeviceService.PostAsync(path, fields));

    /// <returns>The error code of the service, 0 if it accepted the request.</returns>
    private static int Refusal(string path, params (string, string?)[] fields)
    {
        try
        {
            Ask(path, fields);
            return 0;
        }
        catch (DeviceServiceException refusal)
        {
            return refusal.Code;
        }
    }
}
