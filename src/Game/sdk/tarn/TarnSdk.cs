using Vey.Engine.Tarn.Purchase;

namespace Vey.Engine.Tarn;

/// <summary>Entry point to the platform service: accounts, terms, customer support, maintenance and purchases.</summary>
public static class TarnSdk
{
    private static TarnAuth? s_auth;
    private static TarnMessage? s_message;
    private static TarnPurchase? s_purchase;
    private static TarnPurchaseOneStore? s_purchaseOneStore;
    private static TarnTerms? s_terms;
    private static TarnHttp? s_http;
    private static TarnCustomerCenter? s_customerCenter;
    private static TarnInspection? s_inspection;

    public static bool IsInitialized => TarnSdkService.IsInitialized;

    public static TarnAuth Auth => GetOrCreate(ref s_auth);

    public static TarnMessage Message => GetOrCreate(ref s_message);

    public static TarnPurchase Purchase => GetOrCreate(ref s_purchase);

    public static TarnPurchaseOneStore PurchaseOneStore => GetOrCreate(ref s_purchaseOneStore);

    public static TarnTerms Terms => GetOrCreate(ref s_terms);

    public static TarnHttp Http => GetOrCreate(ref s_http);

    public static TarnCustomerCenter CustomerCenter => GetOrCreate(ref s_customerCenter);

    public static TarnInspection Inspection => GetOrCreate(ref s_inspection);

    /// <returns>False if the SDK was already initialized.</returns>
    public static async Task<bool> InitAsync()
    {
        if (TarnSettings.AppId == 0 || string.IsNullOrEmpty(TarnSettings.AppKey) || string.IsNullOrEmpty(TarnSettings.AppSecret))
            throw new TarnException("Tarn AppId, AppKey, AppSecret is required.");
        var environment = TarnSettings.Environment.ToString();
        if (!TarnSdkService.Init(environment))
            return false;
        await VeyBase.InitVeyModulesAsync(environment).LogErrorsAsync("[Vey] Initialize");
        VeyLogger.Info($"Tarn SDK initialized ({TarnSettings.Version})");
        return true;
    }

    /// <summary>Resets the client to its state at program start. Settings and hosts are read again.</summary>
    internal static void Reload()
    {
        TarnSdkService.Reload();
        TarnConstants.Reload();
        VeySettings.Reload();
        VeyDataCacheManager.Reload();
        Device.VeyDevice.Reload();
        Firebase.Auth.VeyFirebaseAuthImpl.Reload();
        Iap.VeyIap.Reload();
        TarnPurchaseInternal.Reload();
        Service.TarnHttp.UserAgent = null;
        GoogleSignIn.Instance = null;
    }

    private static T GetOrCreate<T>(ref T? instance) where T : class, new() =>
        IsInitialized ? instance ??= new T() : throw new TarnException("TarnSdk is not initialized.");
}

/// <summary>Purchases in another app store, which this build doesn't support.</summary>
public sealed class TarnPurchaseOneStore;
