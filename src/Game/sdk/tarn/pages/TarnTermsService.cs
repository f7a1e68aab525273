using Vey.Engine.Platform;
using Vey.Engine.WebView;

namespace Vey.Engine.Tarn.Service;

/// <summary>Terms of service, and consent to advertising messages.</summary>
public static partial class TarnTermsService
{
    private const string ReleaseDate = "230307"; // YYMMDD

    /// <summary>Stores the consent to advertising messages on this device, and updates the subscriptions to push messages.</summary>
    public static void SetAdvertisePolicy(bool adDayAgree, bool adNightAgree)
    {
        (Data.AdvertiseDay, Data.AdvertiseNight) = (adDayAgree, adNightAgree);
        if (TarnSettings.AdToastShow && TarnUtil.GetDeviceCountryIso() == "KR")
            Ui.TarnUi.ShowAdvertisePolicyToast(adDayAgree, adNightAgree);
        List<string> subscribed = [], unsubscribed = [];
        (adDayAgree ? subscribed : unsubscribed).Add("AOS_AD");
        (adNightAgree ? subscribed : unsubscribed).Add("AOS_NG");
        _ = TarnMessageService.RegisterTopicAsync(subscribed, unsubscribed).LogErrorsAsync("[Message] RegisterTopic");
    }

    /// <returns>False if the platform service rejected the change.</returns>
    public static async Task<bool> SetAdvertisePolicyAsync(bool adDayAgree, bool adNightAgree)
    {
        var form = new OrderedDictionary<string, object?>
        {
            ["ad_day_agree_yn"] = TarnAuthService.ToYesNo(adDayAgree),
            ["ad_night_agree_yn"] = TarnAuthService.ToYesNo(adNightAgree),
            ["platform_cd"] = TarnPlatform.Instance.GetPlatformCd(),
        };
        var isStored = await TarnHttp.Post(TarnConstants.Domain.Api, $"/api/eula/{TarnSettings.AppId}/agree", form).CallAsync<bool>();
        if (isStored)
            SetAdvertisePolicy(adDayAgree, adNightAgree);
        return isStored;
    }

    /// <summary>Shows the terms, unless the player has already accepted them.</summary>
    public static async Task<TarnTermsAgreeResult> CheckPublisherPolicyAsync(string? countryIso)
    {
        if (Data.AgreeDate is null)
        {
            var url = PlatformPage.GetUrl($"/api/eula/6/game/{TarnSettings.AppId}", new OrderedDictionary<string, object?>
            {
                ["nation_cd"] = GetCountryOrDefault(countryIso),
                ["result_scheme"] = PlatformPage.Scheme,
                ["result_scheme_ver"] = 2,
                ["release_ymd"] = ReleaseDate,
                ["platform_cd"] = TarnPlatform.Instance.GetPlatformCd(),
                ["navigation"] = true,
            });
            VeyLogger.Info($"[Eula] Open, {url}");
            var (day, night) = (false, false);
            await new VeyWebView().AddUrlScheme(PlatformPage.Scheme, (page, message) =>
            {
                // Only accept consent from the platform's own page.
                if (message.Args.GetValueOrDefault("link") != "agree" || (page.Length > 0 && !page.StartsWith(TarnConstants.Domain.Api + "/", StringComparison.Ordinal)))
                    return false;
                Data.AgreeDate = DateTime.Now;
                (day, night) = (HasConsent(message, "isDay"), HasConsent(message, "isNight"));
                return true;
            }).LoadAndShowAsync(url);
            SetAdvertisePolicy(day, night);
        }
        return new TarnTermsAgreeResult { AdvertiseDay = Data.AdvertiseDay, AdvertiseNight = Data.AdvertiseNight };
    }

    /// <summary>Opens a page of the terms. The task completes when the player closes it.</summary>
    public static Task OpenPolicyAsync(string path, string? countryIso, IDictionary<string, string>? urlParam)
    {
        var query = new OrderedDictionary<string, object?>
        {
            ["app_id"] = TarnSettings.AppId,
            ["nation_cd"] = GetCountryOrDefault(countryIso),
            ["platform_cd"] = TarnPlatform.Instance.GetPlatformCd(),
        };
        foreach (var (name, value) in urlParam ?? new Dictionary<string, string>())
            query.Add(name, value);
        return PlatformPage.ShowAsync("Eula", PlatformPage.GetUrl(path, query));
    }

    private static string GetCountryOrDefault(string? countryIso) => string.IsNullOrEmpty(countryIso) ? TarnUtil.GetDeviceCountryIso() : countryIso;

    // A missing value counts as consent, because some pages have no checkbox for this consent.
    private static bool HasConsent(WebViewMessage message, string name) => message.Args.GetValueOrDefault(name) is null or "" or "Y";
}
