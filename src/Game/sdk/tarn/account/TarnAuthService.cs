using Newtonsoft.Json;
using Vey.Engine.Device;
using Vey.Engine.Platform;

namespace Vey.Engine.Tarn.Service;

/// <summary>Logs in to the platform service and stores the result.</summary>
public static class TarnAuthService
{
    private const string ReleaseDate = "230307"; // YYMMDD

    public static async Task<TResult> LoginAsync<TResult, TMember>(string path, string provider, PackageInfo packageInfo, IDictionary<string, object?>? additionalParams)
        where TResult : TarnAuthLoginResult<TMember> where TMember : TarnAuthMemberResult
    {
        var termsConsent = ToYesNo(TarnTermsService.Data.AgreeDate is not null);
        var form = new OrderedDictionary<string, object?>
        {
            ["app_id"] = TarnSettings.AppId,
            ["app_key"] = TarnSettings.AppKey,
            ["app_secret"] = TarnSettings.AppSecret,
            ["platform_cd"] = TarnPlatform.Instance.GetPlatformCd(),
            ["os_ver"] = VeyDevice.OSVersion,
            ["udid"] = Data.Udid,
            ["device_cd"] = TarnPlatform.Instance.GetDeviceCd(),
            ["jailbreak_yn"] = "N",
            ["ad_yn"] = ToYesNo(TarnTermsService.Data.AdvertiseDay),
            ["ad_night_yn"] = ToYesNo(TarnTermsService.Data.AdvertiseNight),
            ["mob_svc_yn"] = termsConsent,
            ["privacy_yn"] = termsConsent,
            ["release_ymd"] = ReleaseDate,
        };
        foreach (var (name, value) in additionalParams ?? new Dictionary<string, object?>())
            form[name] = value;
        var result = await TarnHttp.Post(TarnConstants.Domain.Api, path, form).SetPackageInfo(packageInfo).CallAsync<TResult>();
        await LoginPostProcessorAsync(result.AccessToken, result.Member, provider);
        return result;
    }

    /// <summary>
    /// Stores the result of a login. The member is stored last, because the player counts as logged in from then on.
    /// </summary>
    public static async Task LoginPostProcessorAsync(string accessToken, TarnAuthMemberResult member, string provider)
    {
        TarnHttp.Data.AccessToken = accessToken;
        if (Data.LoggedMember is { } previousMember && previousMember.MemberId != member.MemberId)
            await TarnMessageService.ClearAsync().LogErrorsAsync("[Message] Clear");
        await AnalyticsAsync().LogErrorsAsync("[Analytics] Call");
        await TarnMessageService.RegisterTokenAsync().LogErrorsAsync("[Message] Register");
        Data.LoggedMember = member;
        Data.LoggedProvider = provider;
    }

    public static async Task AnalyticsAsync()
    {
        var form = new OrderedDictionary<string, object?>();
        if (await VeyDevice.GetAdidAsync() is { Length: > 0 } adid)
            form["option1"] = adid;
        form["option2"] = VeyDevice.VendorId;
        await TarnHttp.Post(TarnConstants.Domain.Api, "/api/members/analytics", form).CallAsync<bool>();
    }

    /// <summary>Clears the login. The device id is kept.</summary>
    public static async Task ClearAsync()
    {
        Data.LoggedMember = null;
        Data.LoggedProvider = null;
        TarnHttp.Data.AccessToken = null;
        TarnTermsService.Data.Clear();
        await TarnMessageService.ClearAsync().LogErrorsAsync("[Message] Clear");
    }

    internal static string ToYesNo(bool value) => value ? "Y" : "N";

    public static class Data
    {
        private const string UdidKey = "tarn_udid";
        private const string MemberKey = "tarn_auth_member";
        private const string ProviderKey = "tarn_auth_provider";

        /// <summary>The platform's id for this device. Setting an empty string generates a new id.</summary>
        public static string Udid
        {
            get
            {
                if (VeyDataCacheManager.GetString(UdidKey) is not { Length: > 0 } udid)
                    VeyDataCacheManager.PutString(UdidKey, udid = Guid.NewGuid().ToString());
                return udid;
            }
            set => VeyDataCacheManager.PutString(UdidKey, string.IsNullOrEmpty(value) ? Guid.NewGuid().ToString() : value);
        }

        public static TarnAuthMemberResult? LoggedMember
        {
            get
            {
                if (VeyDataCacheManager.GetString(MemberKey) is not { Length: > 0 } json)
                    return null;
                try
                {
                    return json.FromJson<TarnAuthMemberResult>();
                }
                catch (JsonException error)
                {
                    // Don't throw, or the player could neither log in nor log out.
                    VeyLogger.Warn($"Deleted the stored member, because it can't be read: {error.Message}");
                    VeyDataCacheManager.Delete(MemberKey);
                    return null;
                }
            }
            set => VeyDataCacheManager.PutOrDelete(MemberKey, value is null ? null : VeyJsonExtension.Write(value));
        }

        public static string? LoggedProvider
        {
            get => VeyDataCacheManager.GetString(ProviderKey);
            set => VeyDataCacheManager.PutOrDelete(ProviderKey, value);
        }
    }
}
