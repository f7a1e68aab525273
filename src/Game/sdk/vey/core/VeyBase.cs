using Vey.Engine.Apple;
using Vey.Engine.Firebase.Auth;
using Vey.Engine.Google;
using Vey.Engine.Iap;
using Vey.Engine.Tarn.Auth.Firebase.Apple;

namespace Vey.Engine;

/// <summary>A module to initialize when the platform's client starts.</summary>
public interface IVeyInit
{
    /// <param name="environment">"Dev", "Qa", "Rdy" or "Prod".</param>
    Task InitAsync(string environment);
}

public static class VeyBase
{
    /// <summary>Factories of all modules, in the order of their initialization.</summary>
    private static readonly Func<IVeyInit>[] s_moduleFactories = [static () => new VeyIapAutoInit(), static () => new VeyFirebaseAuthAutoInit()];

    static VeyBase()
    {
        const string moduleName = "Vey.Engine.Tarn.Auth.Firebase";
        Register("Google", "LogoutAsync", VeyGoogle.LogoutAsync);
        Register("Apple", "Logout", VeyApple.Logout);
        Register("Apple", "GetAppleAuthCode", TarnAuthFirebaseAppleImpl.GetAppleAuthCode);

        static void Register(string provider, string operation, Delegate method) =>
            VeyReflectionUtil.Register($"{moduleName}.{provider}", $"{moduleName}.{provider}.TarnAuthFirebase{provider}Impl", operation, method);
    }

    /// <summary>Initializes all modules. If a module fails, logs the error and continues with the next.</summary>
    public static async Task InitVeyModulesAsync(string environment)
    {
        foreach (var module in s_moduleFactories)
            try
            {
                await module().InitAsync(environment);
            }
            catch (Exception error)
            {
                VeyLogger.Error(error);
            }
    }
}
