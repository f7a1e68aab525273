namespace Vey.Engine.Tarn;

/// <summary>Base URLs of a platform environment, without a trailing slash.</summary>
public sealed class TarnDomain
{
    private TarnDomain(string api, string dsa, string @static) => (Api, Static) = (TarnSettings.DSA ? dsa : api, @static);

    public string Api { get; }

    public string Static { get; }

    public static TarnDomain Get(TarnEnvironment environment)
    {
        var hosts = PlatformSettings.Current;
        return environment switch
        {
            TarnEnvironment.Rdy => new TarnDomain(hosts.GetHost("RDY"), hosts.GetHost("RDY"), hosts.GetHost("TEST_STATIC")),
            TarnEnvironment.Qa => new TarnDomain(hosts.GetHost("QA"), hosts.GetHost("QA_DSA"), hosts.GetHost("TEST_STATIC")),
            TarnEnvironment.Dev => new TarnDomain(hosts.GetHost("DEV"), hosts.GetHost("DEV_DSA"), hosts.GetHost("TEST_STATIC")),
            _ => new TarnDomain(hosts.GetHost("API"), hosts.GetHost("API_DSA"), hosts.GetHost("STATIC")),
        };
    }
}

public static class TarnConstants
{
    private static TarnDomain? s_domain;

    /// <summary>Hosts of the configured environment, determined on first use.</summary>
    public static TarnDomain Domain => s_domain ??= TarnDomain.Get(TarnSettings.Environment);

    internal static void Reload()
    {
        VeyLogger.Info("[TarnConstants] Reload");
        s_domain = null;
    }
}
