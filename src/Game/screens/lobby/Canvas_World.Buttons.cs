namespace HVT;

// The buttons around the map: missions, rewards, offers and the menu.
public sealed partial class Canvas_World
{
    [KeyOf<ProductInfo>] private static readonly int[] packageKeys = [260001, 260002, 260003];
    [KeyOf<ProductInfo>] private static readonly int[] characterPackageKeys = [260012, 260013];

    public DefaultButton btnHamburger = null!, btnEvent1 = null!;
    public DefaultButton[] btnPackage = [], btnCharacterPackage = [];
    public Button btnDailyMission = null!, btnAttend = null!, btnAttendWelcome = null!, btnBag = null!;
    public Button btnStageReward = null!, btnPatrol = null!, btnDailyEvent = null!;
    public HamburgerMenu objHamburger = null!;

    private (Button Button, EUnlockContent Content)[] FeatureButtons =>
    [
        (btnDailyMission, EUnlockContent.daily_mission), (btnAttend, EUnlockContent.daily_attend), (btnAttendWelcome, EUnlockContent.daily_attendWelcome),
        (btnBag, EUnlockContent.bag), (btnStageReward, EUnlockContent.stage_reward), (btnPatrol, EUnlockContent.patrol), (btnDailyEvent, EUnlockContent.daily_event),
    ];

    /// <summary>Finds the button that opens a feature. Returns null if this screen has no such button.</summary>
    public Button? FindButton(EUnlockContent content) => Array.Find(FeatureButtons, it => it.Content == content).Button;

    /// <summary>Updates the unlocked features and the special offers.</summary>
    public void Refresh()
    {
        RefreshFeatureButtons();
        ShowFirstAvailableOffer(btnPackage, packageKeys, Enumerable.Range(0, packageKeys.Length));
        var shuffledIndexes = Enumerable.Range(0, characterPackageKeys.Length).ToList();
        shuffledIndexes.Shuffle();
        ShowFirstAvailableOffer(btnCharacterPackage, characterPackageKeys, Player.OutgamePlayer.Level < Table.Const.lobby_icon_package_unlock_lv ? [] : shuffledIndexes);
    }

    public void RefreshFeatureButtons()
    {
        foreach (var (button, content) in FeatureButtons)
            button.Object.SetActive(LockActivator.LooksUnlocked(content));
        LockActivator.RefreshAll(Object);
    }

    public void OnPurchaseProduct(object[] arguments)
    {
        if (arguments is [ProductCache product, ..] && (packageKeys.Contains(product.Key) || characterPackageKeys.Contains(product.Key)))
            Refresh();
    }

    public void TryOpenUi<T>(EUnlockContent content) where T : UiView => UiManager.TryOpenUi<T>(content);

    public void OnClick_Package(int index) => OpenPackageOffer(packageKeys[index]);

    public void OnClick_CharacterPackage(int index) => OpenPackageOffer(characterPackageKeys[index]);

    private static void OpenPackageOffer(int productKey) => UiManager.Add<Canvas_Package1>().Setup(productKey);

    /// <summary>
    /// Shows the button of one product and hides the others. Selects the first product that the player can use and hasn't bought
    /// yet.
    /// </summary>
    /// <param name="indexes">Indexes into both arrays, in the order in which the products are checked.</param>
    private static void ShowFirstAvailableOffer(DefaultButton[] buttons, int[] productKeys, IEnumerable<int> indexes)
    {
        foreach (var button in buttons)
            button.Object.SetActive(false);
        foreach (var index in indexes)
        {
            var product = Player.Shop.GetProductCache(productKeys[index]);
            if (product.WasBought() || product.HasUselessHeroPieces())
                continue;
            buttons[index].text.Value = product.Info.Name_Localized;
            buttons[index].Object.SetActive(true);
            return;
        }
    }

    private void ConnectSideButtons()
    {
        for (var i = 0; i < btnPackage.Length; i++)
        {
            var index = i;
            btnPackage[i].btn.AddClickHandler(() => OnClick_Package(index));
        }
        for (var i = 0; i < btnCharacterPackage.Length; i++)
        {
            var index = i;
            btnCharacterPackage[i].btn.AddClickHandler(() => OnClick_CharacterPackage(index));
        }
        btnEvent1.btn.AddClickHandler(static () => UiManager.Add<Canvas_EventGrowth>());
        btnDailyMission.AddClickHandler(() => TryOpenUi<Canvas_DailyMission>(EUnlockContent.daily_mission));
        btnAttend.AddClickHandler(() => TryOpenUi<Canvas_Attend>(EUnlockContent.daily_attend));
        btnAttendWelcome.AddClickHandler(() => TryOpenUi<Canvas_AttendWelcome>(EUnlockContent.daily_attendWelcome));
        btnBag.AddClickHandler(() => TryOpenUi<Canvas_Bag>(EUnlockContent.bag));
        btnPatrol.AddClickHandler(() => TryOpenUi<Canvas_Patrol>(EUnlockContent.patrol));
        btnDailyEvent.AddClickHandler(() => TryOpenUi<Canvas_DailyEventDungeon>(EUnlockContent.daily_event));
        btnStageReward.AddClickHandler(static () =>
        {
            if (Player.Unlock.IsContentsUnlocked(EUnlockContent.stage_reward))
                UiManager.Add<Canvas_StageReward>();
        });
        btnHamburger.btn.AddClickHandler(() =>
        {
            if (objHamburger.IsActive)
                objHamburger.Hide();
            else
                objHamburger.Show();
        });
        objHamburger.btnSetting.AddClickHandler(OpenFromMenu<Canvas_Setting>);
        objHamburger.btnMail.AddClickHandler(OpenFromMenu<Canvas_Mail>);
        objHamburger.btnNoti.AddClickHandler(OpenFromMenu<Canvas_Noti>);
        objHamburger.btnGuide.AddClickHandler(OpenFromMenu<Canvas_GameGuide>);
    }

    private void OpenFromMenu<T>() where T : UiView
    {
        UiManager.Add<T>();
        objHamburger.Hide();
    }
}

/// <summary>The menu with settings, mail, news and tutorial.</summary>
public sealed class HamburgerMenu : OutgameSimpleView
{
    public Button btnSetting = null!, btnMail = null!, btnNoti = null!, btnGuide = null!;
}
