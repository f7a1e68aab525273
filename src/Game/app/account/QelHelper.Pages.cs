using Vey.Engine;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Service;

namespace HVT;

/// <summary>The platform's pages: terms, privacy and help. How they end only goes to the log.</summary>
public static partial class QelHelper
{
    public static void Tarn_OpenTermsAndPolicy(string? countryIso, string? anchor) => OpenPage(() => TarnSdk.Terms.OpenTermsAndPolicyAsync(countryIso, anchor));

    public static void Tarn_OpenPrivacyPolicy(string? countryIso) => OpenPage(() => TarnSdk.Terms.OpenPrivacyPolicyAsync(countryIso));

    public static void Tarn_OpenPersonalPolicy(string? countryIso) => OpenPage(() => TarnSdk.Terms.OpenPersonalPolicyAsync(countryIso));

    public static void Tarn_OpenCustomerCenter(FormType formType, string? languageIso) => OpenPage(() => TarnSdk.CustomerCenter.OpenAsync(formType, languageIso));

    private static async void OpenPage(Func<Task> open)
    {
        try
        {
            if (!TarnSdk.IsInitialized)
                await TarnSdk.InitAsync();
            await open();
            VeyLogger.Info("[Qel_TarnSDK] Success");
        }
        catch (VeyException error)
        {
            VeyLogger.Error($"[Qel_TarnSDK][{error.GetType().Name}]\n{error.Message}");
        }
    }
}
