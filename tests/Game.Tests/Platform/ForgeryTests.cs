/*
 * Sends altered or misplaced tokens and receipts straight to the local services and checks that
 * they are refused. Post runs a request to its end and returns the answer or throws, and
 * GetErrorCode turns a refusal into its code and success into 0. Most tests go through these two;
 * the launch token test uses its own HttpClient to control the header itself.
 */
using System.Net;
using Newtonsoft.Json.Linq;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>The services must reject forged tokens, receipts and requests, whatever a manipulated client sends.</summary>
public sealed class ForgeryTests : ServiceTestBase
{
    /// <summary>
    /// Comparing with this exact code shows that the login failed because of the token and not
    /// because of some other field.
    /// </summary>
    private const int LoginRejected = 1001;
    private const int InvalidReceipt = 2002;

    [Fact]
    public void A_token_is_accepted_only_for_its_own_purpose()
    {
        var mine = Post("/identity/anonymous")!;
        var other = Post("/identity/anonymous")!;
        var google = Post("/providers/google/signin", ("account", "104110001"), ("client_id", "c"))!;
        var token = (string)mine["id_token"]!;
        Assert.Equal(LoginRejected, LogIn((string)google["id_token"]!));
        Assert.Equal(LoginRejected, LogIn((string)mine["refresh_token"]!));
        // Changes the end of the signature. The replacement depends on the present ending, so that
        // the token is sure to differ from the valid one.
        Assert.Equal(LoginRejected, LogIn(token[..^2] + (token.EndsWith("AA", StringComparison.Ordinal) ? "BB" : "AA")));
        // A token has three parts separated by dots: header, content and signature. This one
        // combines the content of the other account with the signature of the first, which doesn't
        // match it.
        Assert.Equal(LoginRejected, LogIn(token.Split('.')[0] + "." + ((string)other["id_token"]!).Split('.')[1] + "." + token.Split('.')[2]));
        Assert.Equal(LoginRejected, LogIn(""));
        // The unchanged token is accepted with the same fields, so the refusals above were due to
        // the tokens.
        Assert.Equal(0, LogIn(token));
        Assert.NotEqual(0, GetErrorCode("/identity/signin", ("provider", "google.com"), ("token", token)));
        // An ID token must not serve as a refresh token, just as the refresh token was refused as
        // an ID token above.
        Assert.NotEqual(0, GetErrorCode("/identity/link", ("refresh_token", token), ("provider", "google.com"), ("token", (string)google["id_token"]!)));

        // Only the token varies between the calls; all other fields are valid.
        static int LogIn(string idToken) => GetErrorCode("/api/accounts/v3/firebase/login",
            ("app_id", "1002"), ("app_key", PlatformSettings.Current.AppKey), ("app_secret", PlatformSettings.Current.AppSecret), ("provider", "GUEST"), ("provider_jwt", idToken));
    }

    [Fact]
    public void A_receipt_is_valid_only_for_its_own_product()
    {
        (string, string?)[] order = [("account", "me"), ("product", "emberwatch.starter"), ("member", "1")];
        Assert.NotEqual(0, GetErrorCode("/store/buy", order)); // an account name alone, without an access token
        var login = Finish(TarnSdk.Auth.LoginByFirebaseGuestAsync());
        // The same order succeeds once the access token of a signed-in member is added.
        var bought = Post("/store/buy", [.. order, ("access_token", login.AccessToken)])!;
        var receipt = (string)bought["receipt"]!;
        // The receipt is genuine but was issued for emberwatch.starter. The next two calls name
        // the right product with an altered and an empty receipt.
        Assert.Equal(InvalidReceipt, GetErrorCode("/billing/engine/iap/verify", ("receipt", receipt), ("storeId", "emberwatch.smith")));
        Assert.Equal(InvalidReceipt, GetErrorCode("/billing/engine/iap/verify", ("receipt", receipt + "x"), ("storeId", "emberwatch.starter")));
        Assert.Equal(InvalidReceipt, GetErrorCode("/billing/engine/iap/verify", ("receipt", ""), ("storeId", "emberwatch.starter")));
        var first = Post("/billing/engine/iap/verify", ("receipt", receipt), ("storeId", "emberwatch.starter"));
        // Verifying a receipt again must give the same answer. The comparer looks at the content,
        // because the two replies are different objects.
        Assert.Equal(first, Post("/billing/engine/iap/verify", ("receipt", receipt), ("storeId", "emberwatch.starter")), JToken.EqualityComparer!);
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
    public void Only_the_game_that_started_the_services_can_call_them(string path)
    {
        // The callback accepts any certificate, so that the connection succeeds and the answer
        // comes from the check of the launch token.
        using var client = new HttpClient(new SocketsHttpHandler { UseProxy = false, SslOptions = { RemoteCertificateValidationCallback = static (_, _, _, _) => true } });
        // No header, an empty one, a wrong word, and the real token without its first character,
        // which a comparison of only a part could let through.
        foreach (var launchToken in new[] { null, "", "word", NetSettings.Current.LaunchToken[1..] })
        {
            using var request = new HttpRequestMessage(HttpMethod.Post, PlatformSettings.DefaultHost + path) { Content = new StringContent("account=104110001&product=emberwatch.starter&member=1") };
            if (launchToken is not null)
                request.Headers.Add(LocalServices.LaunchTokenHeader, launchToken);
            using var response = client.Send(request);
            Assert.Equal(HttpStatusCode.Forbidden, response.StatusCode);
        }
    }

    private static JToken? Post(string path, params (string, string?)[] fields) => Finish(DeviceServiceClient.PostAsync(path, fields));

    /// <returns>The error code of the service, 0 if it accepted the request.</returns>
    private static int GetErrorCode(string path, params (string, string?)[] fields)
    {
        // Only a refusal by the service becomes a code. Any other exception passes through and
        // fails the test.
        try
        {
            Post(path, fields);
            return 0;
        }
        catch (DeviceServiceException refusal)
        {
            return refusal.Code;
        }
    }
}
