using Vey.Engine;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Service;

namespace HVT;

/// <summary>Web pages of the platform service: terms, privacy, customer support. Results are only written to the log.</summary>
public static partial class QelHelper
{
    private const string Platform = "[Qel_TarnSDK]";

    /// <summary>The player's consent to the terms, and to advertising by day and by night.</summary>
    public sealed record TarnTermsInfo(bool termsAgree, bool termsAdvertiseDayAgree, bool termsAdvertiseNightAgree);

    public static TarnTermsInfo Tarn_GetTermsInfo() => new(TarnSdk.Terms.Agree, TarnSdk.Terms.IsAdvertiseDayAgree(), TarnSdk.Terms.IsAdvertiseNightAgree());

    /// <returns>Null if the player made no decision.</returns>
    public static async Task<TarnTermsAgreeResult?> Tarn_CheckPublisherPolicy(string? countryIso)
    {
        try
        {
            var consent = await TarnSdk.Terms.CheckPublisherPolicyAsync(countryIso);
            VeyLogger.Info(DescribeAdConsent(consent.AdvertiseDay, consent.AdvertiseNight));
            return consent;
        }
        catch (Exception error)
        {
            VeyLogger.Error("CheckPublisherPolicyAsync - " + error.Message);
            return null;
        }
    }

    public static void Tarn_SetAdvertisePolicy(bool isAdvertiseDayAgree, bool isAdvertiseNightAgree) => CallPlatformAsync(async () =>
    {
        await TarnSdk.Terms.SetAdvertisePolicyAsync(isAdvertiseDayAgree, isAdvertiseNightAgree);
        return DescribeAdConsent(TarnSdk.Terms.IsAdvertiseDayAgree(), TarnSdk.Terms.IsAdvertiseNightAgree());
    }).Forget();

    /// <summary>Opens the terms. The task completes when the player closes the page.</summary>
    public static Task Tarn_OpenTermsAndPolicy(string? countryIso, string? anchor) => OpenPageAsync(() => TarnSdk.Terms.OpenTermsAndPolicyAsync(countryIso, anchor));

    public static void Tarn_OpenPrivacyPolicy(string? countryIso) => OpenPage(() => TarnSdk.Terms.OpenPrivacyPolicyAsync(countryIso));

    public static void Tarn_OpenPersonalPolicy(string? countryIso) => OpenPage(() => TarnSdk.Terms.OpenPersonalPolicyAsync(countryIso));

    public static void Tarn_OpenCustomerCenter(FormType formType, string? languageIso) => OpenPage(() => TarnSdk.CustomerCenter.OpenAsync(formType, languageIso));

    public static void Tarn_CheckInspection() => CallPlatformAsync(static async () => $"{Platform} Success\n{await TarnSdk.Inspection.CheckAsync()}").Forget();

    private static string DescribeAdConsent(bool day, bool night) => $"{Platform} Update Advertise, Day: {day}, Night: {night}";

    internal static void OpenPage(Func<Task> openPage) => OpenPageAsync(openPage).Forget();

    /// <summary>Opens a web page of the platform service, such as the terms. Shows an error message in the game if that fails.</summary>
    private static async Task OpenPageAsync(Func<Task> openPage)
    {
        var wasShown = await CallPlatformAsync(async () =>
        {
            await openPage();
            return Platform + " Success";
        });
        if (!wasShown)
            PlayerErrorHandler.HandleError(EPlayerError._Network);
    }

    private static Task<bool> CallPlatformAsync(Func<Task<string>> call) => TryCallAsync(Platform, async () =>
    {
        if (!TarnSdk.IsInitialized)
            await TarnSdk.InitAsync(); // initialize again, because the platform service may have been unreachable at startup
        VeyLogger.Info(await call());
        return true;
    });
}
