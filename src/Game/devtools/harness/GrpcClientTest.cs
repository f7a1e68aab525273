using Qel.Common.Network;

namespace Qel.Common;

/// <summary>
/// A scene for testing server calls, with a button for each call. The responses are shown in a popup. To start it in a
/// development build: "dotnet run --project src/Game -- harness". The scene uses the account of this device.
/// </summary>
public sealed partial class GrpcClientTest : Component
{
    private const string AppId = "200";
    private const string Country = "KR";

    public SamplePopupManager popupManager = null!;
    public Button btn_TapToStart = null!;
    public SceneObject tr_LoginTypeBox = null!, inGameWindow = null!, tr_shopWindow = null!;
    public Text text_UID = null!, text_dia = null!, text_ruby = null!, text_stone = null!;
    public SampleShopData[] sampleShopDatas = [];
    public Button btn_LoginFirebaseGuest = null!, btn_LoginFirebaseGoogle = null!, btn_LoginFirebaseApple = null!;
    public Button btn_Logout = null!, btn_Delete = null!, btn_Link = null!, btn_Unlink = null!;
    public Button btn_Save = null!, btn_Load = null!, btn_GetMoney = null!, btn_ShopList = null!, btn_ShopClose = null!;
    public Button btn_GiftList = null!, btn_GiftRecevice = null!, btn_GiftHistroy = null!;
    public Button btn_SetPassword = null!, btn_LoginPassword = null!, btn_SetBirthday = null!;
    public Button btn_SysGetMetadata = null!, btn_SysCheckApp = null!;
    public Button btn_RankUpdateGrade = null!, btn_RankList = null!, btn_RankGetGrade = null!, btn_RankUpdate = null!;

    /// <summary>Whether the scene is initialized, so that its buttons work.</summary>
    public bool IsReady { get; private set; }

    protected override void OnStart() => InitializeAsync().Forget();

    protected override void OnUpdate() => Keyboard.ShouldLeaveScene(); // lets the back key close popups; this scene is never left

    private async Task InitializeAsync()
    {
        popupManager.Init();
        foreach (var panel in new[] { inGameWindow, tr_LoginTypeBox, tr_shopWindow })
            panel.SetActive(false);
        text_dia.Value = text_ruby.Value = text_stone.Value = "";
        await Api.WarmupAsync();
        await QelHelper.HelperInit(AppId);
        if (QelHelper.maintenanceInfo is not { } maintenance)
            throw new InvalidOperationException("The server sent no maintenance status.");
        if (maintenance.InMaintenance)
        {
            popupManager.ShowPopup(QelHelper.DescribeMaintenance(maintenance, "maintenanceTime"), "Maintenance");
            return;
        }
        if (!await CheckTarnPolicy())
        {
            popupManager.ShowPopup("I did not agree to the terms and conditions.", "Error");
            return;
        }
        await QelHelper.ConfirmPendingPurchaseAsync();
        await QelHelper.masterFileDownloadTask;
        GetClientShopList();
        GetShopItemList();
        BindButtons();
        IsReady = true;
    }

    /// <summary>Shows the terms if the player hasn't accepted them yet. Returns whether they are accepted.</summary>
    public async Task<bool> CheckTarnPolicy()
    {
        if (await QelHelper.Tarn_CheckPublisherPolicy(Country) is not null)
            return true;
        await QelHelper.Tarn_OpenTermsAndPolicy(Country, null);
        return await QelHelper.Tarn_CheckPublisherPolicy(Country) is not null;
    }

    private void BindButtons()
    {
        On(btn_TapToStart, LoginAsync);
        On(btn_LoginFirebaseGuest, GuestLoginAsync);
        On(btn_LoginFirebaseGoogle, GoogleLoginAsync);
        On(btn_LoginFirebaseApple, AppleLoginAsync);
        btn_Logout.AddClickHandler(LogoutAsync);
        On(btn_Delete, AccountDeleteAsync);
        btn_Link.AddClickHandler(OnClickAccountLink);
        On(btn_Unlink, UnlinkAccountAsync);
        btn_Save.AddClickHandler(SaveSamples);
        On(btn_Load, () => LoadMainCategory("item", "character"));
        btn_GetMoney.AddClickHandler(AddMoney);
        btn_ShopList.AddClickHandler(OpenShop);
        btn_ShopClose.AddClickHandler(() => tr_shopWindow.SetActive(false));
        On(btn_GiftList, TestGiftList);
        On(btn_GiftRecevice, TestGiftReceive);
        On(btn_GiftHistroy, TestGiftHistory);
        On(btn_SetPassword, TestMigrationSetPassword);
        On(btn_LoginPassword, TestMigrationPassword);
        On(btn_SetBirthday, TestSetBirthday);
        On(btn_SysGetMetadata, TestSystemGetMetadata);
        On(btn_SysCheckApp, TestCheckAppData);
        On(btn_RankUpdateGrade, UpdateRankGradeAsync);
        On(btn_RankList, RankListAsync);
        On(btn_RankGetGrade, GetGradeAsync);
        On(btn_RankUpdate, RankUpdateAsync);

        static void On(Button button, Func<Task> flow) => button.AddClickHandler(() => flow().Forget());
    }

    /// <summary>Runs a server call and shows the response as text. Errors are logged.</summary>
    private async Task ShowResponse(Func<Task<Google.Protobuf.IMessage?>> call)
    {
        try
        {
            popupManager.ShowPopup(FormatMessage(await call()), "Response");
        }
        catch (Exception error)
        {
            Log.Error("Harness", error);
        }
    }

    private static string FormatMessage(Google.Protobuf.IMessage? reply) =>
        Google.Protobuf.JsonFormatter.Default.Format(reply ?? throw new InvalidOperationException("There was no reply."));
}
