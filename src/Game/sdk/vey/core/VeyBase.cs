using Vey.Engine.Apple;
using Vey.Engine.Firebase.Auth;
using Vey.Engine.Google;
using Vey.Engine.Iap;
using Vey.Engine.Tarn.Auth.Firebase.Apple;

namespace Vey.Engine;

/// <summary>A module that has to be prepared when the platform's client starts.</summary>
public interface IVeyInit
{
    /// <param name="environment">"Dev", "Qa", "Rdy" or "Prod".</param>
    Task InitAsync(string environment);
}

public static class VeyBase
{
    /// <summary>In the order in which they start.</summary>
    private static readonly Func<IVeyInit>[] s_modules = [static () => new VeyIapAutoInit(), static () => new VeyFirebaseAuthAutoInit()];

    static VeyBase()
    {
        const string accounts = "Vey.Engine.Tarn.Auth.Firebase";
        Register("Google", "LogoutAsync", VeyGoogle.LogoutAsync);
        Register("Apple", "Logout", VeyApple.Logout);
        Register("Apple", "GetAppleAuthCode", TarnAuthFirebaseAppleImpl.GetAppleAuthCode);

        static void Register(string provider, string operation, Delegate what) =>
            VeyReflectionUtil.Register($"{accounts}.{provider}", $"{accounts}.{provider}.TarnAuthFirebase{provider}Impl", operation, what);
    }

    /// <summary>A module that can't start is told to the log, and the others start all the same.</summary>
    public static async Task InitVeyModulesAsync(string environment)
    {
        foreach (var module in s_modules)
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
