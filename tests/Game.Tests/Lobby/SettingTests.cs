using Bramwick.Sounds;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Sound, language, profile picture and nickname.</summary>
public sealed class SettingTests : InLobby
{
    private static readonly StoreProduct s_pack = new(new StoreProductDefinition("emberwatch.starter", StoreProductType.Consumable), 1.99m, "USD");

    [Fact]
    public void Music_falls_silent_at_once_and_stays_so()
    {
        GoInto<Canvas_Setting>();
        Tap(Open<Canvas_Setting>().toggleBgm.btn);
        Assert.Equal((false, false, 0), (SoundManager.Instance.bgmOnOff, Open<Canvas_Setting>().toggleBgm.IsOn, Preferences.GetInt("setting_bgm", 1)));
        EnterLobby();
        GoInto<Canvas_Setting>();
        Assert.False(Open<Canvas_Setting>().toggleBgm.IsOn);
        Tap(Open<Canvas_Setting>().toggleBgm.btn);
        Assert.True(SoundManager.Instance.bgmOnOff);
    }

    [Fact]
    public void Another_language_is_there_at_once_and_nothing_of_the_old_lobby_stays()
    {
        // The store's purchase dialog survives scene changes, so its texts must be translated again.
        var store = new PhoneScreens();
        var asked = store.BuyAsync(s_pack);
        var english = UiManager.Get<Canvas_StoreDialog>().btn_buy.Object.GetInChildren<Text>()!.Value;
        HeadlessHost.Run(0.5f);
        Tap(UiManager.Get<Canvas_StoreDialog>().btn_cancel);
        Assert.False(Finish(asked));

        GoInto<Canvas_Setting>();
        Tap(Open<Canvas_Setting>().btnLanguage);
        var languages = Open<Canvas_Language>().languageButtons;
        Assert.Equal(LocalizationManager.GetAvailableLanguageCodes(), languages.Items.Select(static it => it.LanguageCode));
        Assert.Equal("en", Assert.Single(languages.Items, static it => it.IsSelected).LanguageCode);
        Tap(languages.Items.Find(static it => it.LanguageCode == "ko")!, 1);
        Assert.True(UiManager.TopView is null);
        Assert.Equal("1-1 봉화", UiManager.Get<Canvas_World>().stage.textStageName.Value);
        GoTo(Canvas_Bottom.EBottomTab.Gear);
        Open<Canvas_EquipMain>();
        store.BuyAsync(s_pack).Forget();
        Assert.NotEqual(english, UiManager.Get<Canvas_StoreDialog>().btn_buy.Object.GetInChildren<Text>()!.Value);
    }

    [Fact]
    public void A_face_is_looked_at_chosen_and_worn_everywhere()
    {
        var friend = Table.CharacterProfile.Values.First(static row => row.key_number != Player.OutgamePlayer.ProfileKey && !Player.OutgamePlayer.IsProfileLocked(row.key_number));
        var stranger = Table.CharacterProfile.Values.First(static row => Player.OutgamePlayer.IsProfileLocked(row.key_number));
        AlertManager.SetCustomAlert(PlayerOutgamePlayer.GetAlertKey(stranger.key_number), true);
        Tap(UiManager.Get<Canvas_Top>().btnProfile);
        var faces = Open<Canvas_Profile>();
        Assert.True(faces.btnUsing.Object.Active);

        var slot = SlotOf(stranger);
        Assert.True(slot.obj_alert.Active);
        slot.btn.Press();
        Assert.Equal((false, true, stranger.Desc_Localized), (slot.obj_alert.Active, faces.btnLock.Object.Active, faces.text_help.Value));

        SlotOf(friend).btn.Press();
        Server.Delay = 5;
        Tap(faces.btnChoose, 0);
        Tap(faces.btnChoose, 1);
        Assert.True(HeadlessHost.RunUntil(() => faces.btnUsing.Object.Active, 5));
        Assert.Equal(friend.key_number, Player.OutgamePlayer.ProfileKey);
        Assert.Same(SpriteAtlasManager.Get(friend.res_icon), UiManager.Get<Canvas_Top>().profile.imgIcon.Sprite);

        ProfileSlot SlotOf(CharacterProfileInfo row) => faces.profileSlots.Items.Find(it => it.Info == row)!;
    }

    [Fact]
    public void A_name_that_is_refused_stays_to_be_mended_and_a_good_one_costs_once()
    {
        Give(Gem, 1000);
        GoInto<Canvas_ChangeNickName>();
        var window = Open<Canvas_ChangeNickName>();
        var gems = Held(Gem);
        Input.FeedText("Sly?");
        HeadlessHost.Run(0.1f);
        Tap(window.btn_currency);
        Assert.Equal([EPlayerError.Nickname_SpecialText], Errors);
        Assert.Equal(("Sly?", gems), (Open<Canvas_ChangeNickName>().inputField_NickName.Value, Held(Gem)));
        Assert.True(window.inputField_NickName.IsFocused);

        window.inputField_NickName.Value = "Sly Heron";
        Tap(window.btn_currency, 0);
        Tap(window.btn_currency, 1);
        Assert.Equal((gems - Player.OutgamePlayer.GetChangeNickNameCost(), "Sly Heron"), (Held(Gem), UiManager.Get<Canvas_Top>().profile.textName.Value));
        Assert.False(IsOpen<Canvas_ChangeNickName>());
    }
}
