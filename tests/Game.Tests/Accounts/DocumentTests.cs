using Qels.Common.Proto.Transaction;

namespace Emberwatch.Game.Tests.Accounts;

public sealed class DocumentTests : PlayerTestBase
{
    [Fact]
    public void Records_keep_their_JSON_format_and_can_be_read_back()
    {
        var save = new GameContentDbContext();
        Assert.Equal(
            """{"IsFirst":true,"lastPlayTime":"1970-01-01T00:00:00Z","energy_lasttime":"1970-01-01T00:00:00Z","patrolDate":"1970-01-01T00:00:00Z","challenge_survival_step":{"Value":0},"challenge_survival_shop_fresh_date":"1970-01-01T00:00:00Z","challenge_boss_shop_items":[],"shop_daily_fresh_date":"1970-01-01T00:00:00Z","shop_daily_items":[],"expedition_slot1_id":{"Value":0},"expedition_slot2_id":{"Value":0},"expedition_slot3_id":{"Value":0},"guide_mission_order":{"Value":0},"highest_equip_level":{"Value":0},"showTutorial_equip":false,"profiles":[]}""",
            save.Common.ToJson());
        save.Currency.Add(new CurrencyData(Gold, 500));
        Assert.Equal("""[{"key":100001,"amount":{"Value":500},"last_charge_time":"0001-01-01T00:00:00"}]""", save.Currency.ToJson());
        save.Challenge_BossRaid.Add(new Challenge_BossRaidData { season_key = 3 });
        Assert.Equal(
            """[{"season_key":3,"season_id":null,"grade":null,"receivedPlayRewardCount":{"Value":-1},"playCount":{"Value":0},"gradeRegistered":false,"chrKey":0}]""",
            save.Challenge_BossRaid.ToJson());

        var mail = QelDatabase.ConvertGiftDataToMailDataOrNull(new UserGift { GiftId = "g", Message = "안녕", Item = "item_120001", PaidDiaAmount = 3_000_000_000, LimitTime = 1_800_000_000_000 })!;
        save.Mail.Add(mail);
        var text = save.Mail.ToJson();
        Assert.Contains("안녕", text);
        Assert.Contains($$"""
            "serverMoney":{"key":100002,"amount":3000000000,"type":1},"rewards":[{"key":100001,"amount":{{Table.Item[120001].item_amount}},"type":1}]
            """.Trim(), text);
        var copy = new DbSet<MailData>();
        copy.MergeFrom(text);
        Assert.Equal((text, mail.limitTime), (copy.ToJson(), copy.Values.Single().limitTime));
    }

    [Fact]
    public void New_records_get_ids_above_the_loaded_ones()
    {
        var set = new DbSet<EquipmentData>();
        set.MergeFrom("""[{"uid":{"Value":9}},{"uid":{"Value":5},"later":[1]}]""");
        set.MergeFrom("[]");
        set.Add(new EquipmentData(1));
        set.Clear();
        set.Add(new EquipmentData(1));
        Assert.Equal((11, 1), (set.Values.Single().uid, set[11].level));
        Assert.Throws<ArgumentException>(() => set.MergeFrom("""[{"uid":{"Value":11}}]"""));
    }

    [Fact]
    public void A_new_player_gets_a_name_currencies_and_gear_which_are_saved_once()
    {
        Assert.Matches("^[^ ].* .*[^ ]$", Player.OutgamePlayer.NickName);
        Assert.Equal(
            Table.Currency.Values.Where(static row => row.init_amount > 0).Select(static row => (row.key_number, (long)row.init_amount)).Order(),
            Player.Currency.GetAllCurrency().Select(static it => (it.key, it.amount)).Order());
        Assert.Equal([(1L, 80001, true), (2L, 80011, false), (3L, 83001, false)], Save.Equipments.Values.Select(static it => (it.uid, it.key, it.equipped)));
        Assert.Equal((Clock.Now.UtcDateTime, false), (Save.Common.Entity.energy_lasttime, Save.Common.Entity.IsFirst));
        Assert.Equal(Save.Sources.Select(static it => it.PropertyName).Order(), ServerData.Documents.Keys.Where(static name => name != "Money_change").Order());

        var name = Player.OutgamePlayer.NickName;
        LogIn();
        Assert.Equal(name, Player.OutgamePlayer.NickName);
        Assert.Single(Server.Calls, static call => call.StartsWith("Save"));
    }
}
