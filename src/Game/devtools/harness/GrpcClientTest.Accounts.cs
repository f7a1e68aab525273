using Qel.Common.Network;
using Qel.Network;

namespace Qel.Common;

public sealed partial class GrpcClientTest
{
    private const int DaysUntilAccountDeletion = 1;

    private string tarnIdToken = "-1"; // -1 = not logged in to the platform service yet
    private string userID = "";

    /// <summary>User id for testing the login with a password. Must be set in the environment.</summary>
    private static string TestUser => GameConfig.GetEnvironmentVariable("EMBERWATCH_HARNESS_USER", "");

    private static string TestPassword => GameConfig.GetEnvironmentVariable("EMBERWATCH_HARNESS_PASSWORD", "");

    public async Task LoginAsync()
    {
        if (!await QelHelper.AutoLoginByFirebaseAsync())
        {
            tr_LoginTypeBox.SetActive(true);
            btn_TapToStart.Object.SetActive(false);
            return;
        }
        if (QelHelper.tarnLoginInfo is not { } platform)
            return;
        tarnIdToken = platform.tarn_AccToken;
        Log.Info("Harness", "Logging in automatically.");
        var login = (await Api.Auth.LoginAsync(QelHelper.firebaseIdToken, QelHelper.firebaseCustomToken, tarnIdToken)).Response
            ?? throw new InvalidOperationException("The login failed.");
        ShowUser(userID = login.UserPublic.PublicUserId);
        ApiBase<Api>.SetAuthToken(login.GameAuthToken);
        await UpdateServerMoneyData();
        btn_TapToStart.Object.SetActive(false);
        inGameWindow.SetActive(true);
    }

    public async Task GuestLoginAsync()
    {
        var login = await QelHelper.FirebaseAuthGuestLoginAsync();
        ShowUser(RequireLogin(login).AuthLoginResponse!.UserPublic.PublicUserId);
        ShowGameWindow();
    }

    public async Task GoogleLoginAsync() => ShowLogin(await QelHelper.FirebaseAuthGoogleLoginAsync());

    public async Task AppleLoginAsync() => ShowLogin(await QelHelper.FirebaseAuthAppleLoginAsync());

    public void LogoutAsync()
    {
        QelHelper.FirebaseAuthLogout();
        tr_LoginTypeBox.SetActive(true);
    }

    public async Task AccountDeleteAsync()
    {
        if (!await QelHelper.FirebaseAuthLeave(DaysUntilAccountDeletion))
            popupManager.ShowPopup("Account information is missing.", "Error");
    }

    /// <summary>Only shows the Google button, because this scene can only link guest accounts to Google.</summary>
    public void OnClickAccountLink()
    {
        btn_LoginFirebaseGuest.Object.SetActive(false);
        btn_LoginFirebaseApple.Object.SetActive(false);
        btn_LoginFirebaseGoogle.Object.SetActive(true);
        tr_LoginTypeBox.SetActive(true);
    }

    public async Task UnlinkAccountAsync()
    {
        switch (QelHelper.tarnLoginInfo?.tarn_Member.RegPath)
        {
            case null:
                ShowError("로그인하지 않았음.", "Not Login");
                break;
            case "GUEST":
                ShowError("연결된 플랫폼이 없습니다.", "There are no linked accounts.");
                break;
            case "FIREBASE_google":
                await QelHelper.UnlinkFirebaseGoogleAsync();
                break;
            case "FIREBASE_apple":
                await QelHelper.UnlinkFirebaseAppleAsync();
                break;
        }

        void ShowError(string log, string message)
        {
            Log.Error("Harness", log);
            popupManager.ShowPopup(message, "Error");
        }
    }

    public Task TestMigrationSetPassword() => ValidateSetting("EMBERWATCH_HARNESS_PASSWORD", TestPassword) ? QelHelper.SetPasswordAsync(TestPassword) : Task.CompletedTask;

    public async Task TestMigrationPassword()
    {
        if (!ValidateSetting("EMBERWATCH_HARNESS_USER", TestUser) || !ValidateSetting("EMBERWATCH_HARNESS_PASSWORD", TestPassword))
            return;
        var login = await QelHelper.PasswordLoginAsync(TestUser, TestPassword);
        popupManager.ShowPopup(RequireLogin(login).GetType().Name, "Response");
    }

    private bool ValidateSetting(string setting, string value)
    {
        if (value.Length == 0)
            popupManager.ShowPopup($"{setting} is not set.", "Error");
        return value.Length > 0;
    }

    private void ShowLogin(QelHelper.LoginResult? login)
    {
        userID = RequireLogin(login).MigrateResponse?.LinkedUserId ?? login!.AuthLoginResponse?.UserPublic.PublicUserId ?? userID;
        ShowUser(userID);
        ShowGameWindow();
    }

    private void ShowUser(string user) => text_UID.Value = $"UserID : {user}[{QelHelper.tarnLoginInfo?.tarn_MemberID}]";

    private void ShowGameWindow()
    {
        tr_LoginTypeBox.SetActive(false);
        inGameWindow.SetActive(true);
    }

    private static QelHelper.LoginResult RequireLogin(QelHelper.LoginResult? login) => login ?? throw new InvalidOperationException("The login failed.");
}
