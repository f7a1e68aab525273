namespace HVT;

public static class LocalServices
{
    public static string GameServer => NetSettings.Current.Endpoint;
}
