/*
 * Taps its way through the settings, language, profile and nickname screens of a running lobby and
 * compares what they show with the state behind them: sound, stored preferences, player data and
 * gem balance. The helpers that open views, tap buttons and read balances come from LobbyTestBase.
 * Simulated time passes only where a test lets it, so the waits given to Tap and the server
 * latency decide whether a second tap meets a request that is still pending.
 */
using Bramwick.Sounds;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Sound, language, profile icon and nickname.</summary>
public sealed class SettingTests : LobbyTestBase
{
    /// <summary>
    /// Serves only to bring up the store dialog: the first purchase is cancelled and the second is
    /// never awaited.
    /// </summary>
    private static readonly StoreProduct s_storeProduct = new(new StoreProductDefinition("emberwatch.starter", StoreProductType.Consumable), 1.99m, "USD");

    [Fact]
    public void Switching_off_music_applies_immediately_and_is_saved()
    {
        OpenView<Canvas_Setting>();
        Tap(GetOpenView<Canvas_Setting>().toggleBgm.btn);
        // The default of 1 would be returned for a missing key, so reading 0 proves that the
        // setting was written.
        Assert.Equal((false, false, 0), (SoundManager.Instance.bgmOnOff, GetOpenView<Canvas_Setting>().toggleBgm.IsOn, Preferences.GetInt("setting_bgm", 1)));
        EnterLobby();
        OpenView<Canvas_Setting>();
        Assert.False(GetOpenView<Canvas_Setting>().toggleBgm.IsOn);
        Tap(GetOpenView<Canvas_Setting>().toggleBgm.btn);
        Assert.True(SoundManager.Instance.bgmOnOff);
    }

    [Fact]
    public void A_new_language_applies_immediately_to_all_screens()
    {
        // The store's purchase dialog survives scene changes, so its texts must be translated again.
        var store = new SimulatedSystemDialogs();
        var confirmation = store.ConfirmPurchaseAsync(s_storeProduct);
        // Captured before the language changes, as the reference for the comparison at the end.
        var englishText = UiManager.Get<Canvas_StoreDialog>().btn_buy.Object.GetInChildren<Text>()!.Value;
        HeadlessHost.RunFor(0.5f);
        Tap(UiManager.Get<Canvas_StoreDialog>().btn_cancel);
        Assert.False(Finish(confirmation));

        OpenView<Canvas_Setting>();
        Tap(GetOpenView<Canvas_Setting>().btnLanguage);
        var languages = GetOpenView<Canvas_Language>().languageButtons;
        // Compares the order as well as the content of the list.
        Assert.Equal(LocalizationManager.GetAvailableLanguageCodes(), languages.Items.Select(static it => it.LanguageCode));
        // Assert.Single fails on no match as well as on several, so exactly one button may be
        // selected.
        Assert.Equal("en", Assert.Single(languages.Items, static it => it.IsSelected).LanguageCode);
        Tap(languages.Items.Find(static it => it.LanguageCode == "ko")!, 1);
        Assert.True(UiManager.TopView is null);
        Assert.Equal("1-1 봉화", UiManager.Get<Canvas_World>().stage.textStageName.Value);
        SelectTab(Canvas_Bottom.EBottomTab.Gear);
        GetOpenView<Canvas_EquipMain>();
        // The task is left running because only the text of the dialog matters here, not the
        // outcome of the purchase.
        store.ConfirmPurchaseAsync(s_storeProduct).Forget();
        Assert.NotEqual(englishText, UiManager.Get<Canvas_StoreDialog>().btn_buy.Object.GetInChildren<Text>()!.Value);
    }

    [Fact]
    public void A_profile_icon_can_be_selected_and_is_shown_everywhere()
    {
        // First throws if no row matches, so the table must hold an unlocked icon besides the
        // current one, and a locked one.
        var unlockedProfile = Table.CharacterProfile.Values.First(static row => row.key_number != Player.OutgamePlayer.ProfileKey && !Player.OutgamePlayer.IsProfileLocked(row.key_number));
        var lockedProfile = Table.CharacterProfile.Values.First(static row => Player.OutgamePlayer.IsProfileLocked(row.key_number));
        // Set by hand so that the slot has a dot that pressing it can clear.
        AlertManager.SetCustomAlert(PlayerOutgamePlayer.GetAlertKey(lockedProfile.key_number), true);
        Tap(UiManager.Get<Canvas_Top>().btnProfile);
        var screen = GetOpenView<Canvas_Profile>();
        Assert.True(screen.btnUsing.Object.Active);

        var slot = FindSlot(lockedProfile);
        Assert.True(slot.obj_alert.Active);
        slot.btn.Press();
        Assert.Equal((false, true, lockedProfile.Desc_Localized), (slot.obj_alert.Active, screen.btnLock.Object.Active, screen.text_help.Value));

        FindSlot(unlockedProfile).btn.Press();
        // Delays the reply so that the second tap arrives while the first request is still under
        // way.
        Server.LatencyFrames = 5;
        Tap(screen.btnChoose, 0);
        Tap(screen.btnChoose, 1);
        Assert.True(HeadlessHost.RunUntil(() => screen.btnUsing.Object.Active, 5));
        Assert.Equal(unlockedProfile.key_number, Player.OutgamePlayer.ProfileKey);
        Assert.Same(SpriteAtlasManager.Get(unlockedProfile.res_icon), UiManager.Get<Canvas_Top>().profile.imgIcon.Sprite);

        ProfileSlot FindSlot(CharacterProfileInfo row) => screen.profileSlots.Items.Find(it => it.Info == row)!;
    }

    [Fact]
    public void A_rejected_nickname_can_be_corrected_and_a_valid_one_is_paid_once()
    {
        AddCurrency(Gem, 1000);
        OpenView<Canvas_ChangeNickName>();
        var window = GetOpenView<Canvas_ChangeNickName>();
        var gems = GetBalance(Gem);
        // Nothing taps the input field first, so the text arrives only if the window focuses the
        // field by itself.
        Input.FeedText("Sly?");
        HeadlessHost.RunFor(0.1f);
        Tap(window.btn_currency);
        Assert.Equal([EPlayerError.Nickname_SpecialText], Errors);
        // A rejected name must stay in the field for correction and cost nothing.
        Assert.Equal(("Sly?", gems), (GetOpenView<Canvas_ChangeNickName>().inputField_NickName.Value, GetBalance(Gem)));
        Assert.True(window.inputField_NickName.IsFocused);

        window.inputField_NickName.Value = "Sly Heron";
        Tap(window.btn_currency, 0);
        Tap(window.btn_currency, 1);
        // The balance may drop by one fee only, although the button was tapped twice.
        Assert.Equal((gems - Player.OutgamePlayer.GetChangeNickNameCost(), "Sly Heron"), (GetBalance(Gem), UiManager.Get<Canvas_Top>().profile.textName.Value));
        Assert.False(IsOpen<Canvas_ChangeNickName>());
    }
}
