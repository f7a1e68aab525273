namespace HVT;

public sealed record GoogleUser(string UserId, string IdToken);

/// <summary>Thrown if signing in with Google fails or is canceled.</summary>
public sealed class GoogleSignInException(int status, string message) : Exception(message)
{
    public const int Canceled = 2;
    public const int DeveloperError = 6;
    public const int Error = 9;

    public int Status { get; } = status;
}

/// <summary>Signs in with Google. The accounts are test accounts, provided by the game's own services.</summary>
public sealed class GoogleSignIn(string webClientId)
{
    private const string KeychainKey = "google";

    public static GoogleSignIn? Instance { get; set; }

    /// <summary>Signs in with the account used last. Fails if there is none.</summary>
    public Task<GoogleUser> SignInSilentlyAsync() => Keychain.Get(KeychainKey) is { } lastAccountId
        ? RequestUserAsync(lastAccountId)
        : Task.FromException<GoogleUser>(new GoogleSignInException(GoogleSignInException.Error, "No account is signed in."));

    /// <summary>Lets the player choose an account.</summary>
    public async Task<GoogleUser> SignInAsync()
    {
        var accounts = await TranslateErrorsAsync(async () => (await DeviceServiceClient.PostAsync("/providers/google/accounts")).ToObject<List<ProviderAccount>>()!);
        if (await SystemDialogs.Current.PickAccountAsync(accounts) is not { } chosenAccount)
            throw new GoogleSignInException(GoogleSignInException.Canceled, "The player chose no account.");
        var user = await RequestUserAsync(chosenAccount.Id);
        Keychain.Set(KeychainKey, chosenAccount.Id);
        return user;
    }

    public void SignOut() => Keychain.Set(KeychainKey, null);

    /// <summary>On a phone, revokes the game's access to the account. This simulation only signs out.</summary>
    public void Disconnect() => SignOut();

    private Task<GoogleUser> RequestUserAsync(string accountId) => TranslateErrorsAsync(async () =>
    {
        var reply = await DeviceServiceClient.PostAsync("/providers/google/signin", ("account", accountId), ("client_id", webClientId));
        return new GoogleUser(reply.Value<string>("user")!, reply.Value<string>("id_token")!);
    });

    private static async Task<T> TranslateErrorsAsync<T>(Func<Task<T>> call)
    {
        try
        {
            return await call();
        }
        catch (DeviceServiceException error)
        {
            throw new GoogleSignInException(error.Code == 0 ? 7 : error.Code, error.Message); // 7 is Google's status for a network error
        }
    }
}
