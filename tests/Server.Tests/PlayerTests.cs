using Emberwatch.Engine;
using Emberwatch.Server.Persistence;
using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;

namespace Emberwatch.Server.Tests;

public sealed class PlayerTests : Services
{
    private const string Season = "moon_0030";

    [Fact]
    public void A_player_comes_back_to_what_was_saved()
    {
        Serve();
        var first = LogIn();
        Assert.Empty(Reply(Api.Data.LoadMainCategoryAsync(["Stage"])).LoadDataInfos);
        Reply(Api.Data.SaveAsync([Document("Stage", "{\"a\":1}"), Document("Mail", "[]"), Document("Other", "x")]));
        Reply(Api.Data.SaveAsync([Document("Stage", "{\"a\":2}"), Document("Mail", "")]));

        Serve();
        HeadlessHost.Begin();
        var again = LogIn();

        Assert.Equal(first.UserPublic, again.UserPublic);
        Assert.NotEqual(first.GameAuthToken, again.GameAuthToken);
        var loaded = Reply(Api.Data.LoadMainCategoryAsync(["Stage", "Mail", "Stage", "Never"])).LoadDataInfos;
        Assert.Equal(("Stage", "{\"a\":2}"), (loaded.Single().MainCategory, loaded[0].Data));
        Assert.Equal("x", Reply(Api.Data.LoadAsync("Other", "none")).LoadDataInfo.Data);
        Assert.Null(Reply(Api.Data.LoadAsync("Other", "else")).LoadDataInfo);
    }

    [Theory]
    [InlineData("players.db")]
    [InlineData("certificate.pem")]
    [InlineData("roots.pem")]
    public void A_damaged_file_of_the_server_keeps_nobody_out(string file)
    {
        Serve();
        LogIn();
        Stop();
        File.WriteAllText(Path.Combine(ServerFolder, file), "-----BEGIN NOTHING-----");
        Serve();
        Assert.NotNull(LogIn());
    }

    [Fact]
    public void One_damaged_letter_of_the_certificate_keeps_nobody_out()
    {
        const string curve = "AwEH";
        Serve();
        Stop();
        var path = Path.Combine(ServerFolder, "certificate.pem");
        var pem = File.ReadAllText(path);
        var key = pem.LastIndexOf(curve, StringComparison.Ordinal);
        File.WriteAllText(path, pem[..key] + "AwEI" + pem[(key + curve.Length)..]);
        Serve();
        Assert.NotNull(LogIn());
    }

    [Fact]
    public void A_start_that_fails_leaves_the_files_free_for_the_next()
    {
        var inTheWay = Directory.CreateDirectory(Path.Combine(ServerFolder, "certificate.pem"));
        Assert.Equal(DiskFault.Closed, DiskTrouble.Of(Assert.ThrowsAny<Exception>(() => Serve())));
        Assert.Empty(Directory.GetFiles(ServerFolder, "*.new"));
        inTheWay.Delete();
        Serve();
        Assert.NotNull(LogIn());
    }

    [Fact]
    public void Who_played_last_is_found_though_the_clock_was_ahead_before()
    {
        Today.Set("2026-03-20");
        Serve();
        LogIn();
        Preferences.DeleteAll();
        Today.Set("2026-02-20");
        var last = LogIn().UserPublic.PublicUserId;
        Preferences.DeleteAll();
        Preferences.SetSecret("FirebaseCustomToken", MendToken("", "")!);
        Assert.Equal(last, LogIn().UserPublic.PublicUserId);
    }

    [Fact]
    public void A_token_that_opens_nothing_leads_to_the_sign_in_then_to_who_played_last_and_never_to_who_leaves()
    {
        Serve();
        var first = LogIn().UserPublic.PublicUserId;
        var signIn = Till.SignInUser(Preferences.GetText("GuestSignIn"))!;
        Preferences.DeleteAll();
        var last = LogIn().UserPublic.PublicUserId;
        Assert.Null(MendToken(Preferences.GetText("FirebaseCustomToken"), signIn));

        Assert.Equal(last, WhoIs("", ""));
        Assert.Equal(last, WhoIs("from a newer backup", "a sign-in too"));
        Assert.Equal(first, WhoIs("another one", signIn));
        Assert.Equal(last, WhoIs("", signIn, first));
        Assert.Equal(first, WhoIs("", "", last));
        Assert.Null(WhoIs("", signIn, last, first));

        string? WhoIs(string token, string signIn, params string[] leavers)
        {
            if (MendToken(token, signIn, leavers) is not { } mended)
                return null;
            Assert.True(token.Length == 0 || token == mended);
            var found = Reply(Api.Auth.LoginAsync("", mended, "-1")).UserPublic.PublicUserId;
            LogIn(); // makes this player the last one again
            return found;
        }
    }

    [Fact]
    public void A_folder_that_others_could_read_is_closed_by_the_next_start()
    {
        if (System.OperatingSystem.IsWindows())
            return;
        Directory.CreateDirectory(ServerFolder, (UnixFileMode)0b111_101_101);
        Serve();
        Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute, File.GetUnixFileMode(ServerFolder));
    }

    [Fact]
    public void Money_is_spent_free_first_and_never_below_nothing()
    {
        Serve();
        LogIn();
        Buy("ember_starter");
        var gift = Reply(Api.Gift.ListAsync(GiftSortType.PostedDatetime, true)).Gifts.Single();
        Reply(Api.Gift.ReceiveAsync([gift.GiftId]));
        Reply(Api.Data.UpdateMoneyAsync(50, 0, 7, ""));

        var spent = Reply(Api.Data.UpdateMoneyAsync(-60, 0, 0, ""));
        Assert.Equal((-50, -10, gift.PaidDiaAmount - 10), (spent.FreeDiaAmount, spent.PaidDiaAmount, spent.PaidDiaAfterAmount));
        var tooMuch = Reply(Api.Data.UpdateMoneyAsync(long.MinValue, 0, -8, ""));
        Assert.Equal((gift.PaidDiaAmount - 10, 0, -7), (tooMuch.PaidDiaBeforeAmount, tooMuch.PaidDiaAfterAmount, tooMuch.FreeStoneAmount));
        Reply(Api.Data.UpdateFreeMoneyAsync(long.MaxValue, 0, 0, ""));
        Reply(Api.Data.UpdateMoneyAsync(long.MaxValue, 0, 0, ""));
        Assert.Equal(int.MaxValue, Dia(Reply(Api.Data.LoadMoneyAsync())));
    }

    [Fact]
    public void What_was_paid_for_arrives_once_as_a_gift_and_is_received_once()
    {
        Serve();
        LogIn();
        var (transaction, receipt) = Buy("ember_starter");

        Reply(Purchase("emberwatch.starter", transaction, receipt));
        Assert.Equal(["title"], Refused(Purchase("emberwatch.starter", "another", receipt)));
        Assert.Equal(["title"], Refused(Purchase("emberwatch.starter", transaction, ("forged", "1"))));
        Assert.Equal(["title"], Refused(Purchase("emberwatch.hamper", transaction, Till.Pay("emberwatch.starter"))));

        var gift = Reply(Api.Gift.ListAsync(GiftSortType.PostedDatetime, true)).Gifts.Single();
        Assert.Equal(("product_starter", "package_47001"), (gift.Message, gift.Item));
        var received = Reply(Api.Gift.ReceiveAsync(["gone", gift.GiftId, gift.GiftId]));
        Assert.Equal((gift.PaidDiaAmount, gift.PaidDiaAmount, 1), (received.PaidDiaAmount, received.PaidDiaAfterAmount, received.ReceivedGiftIds.Count));
        Assert.Empty(Reply(Api.Gift.ListAsync(GiftSortType.PostedDatetime, true)).Gifts);
        Assert.Equal(gift.GiftId, Reply(Api.Gift.ListHistoryAsync()).Gifts.Single().GiftId);
        Assert.Equal(["title"], Refused(Api.Gift.ReceiveAsync([gift.GiftId])));
        Assert.Equal(gift.PaidDiaAmount, Dia(Reply(Api.Data.LoadMoneyAsync())));
    }

    [Fact]
    public void A_season_ranks_players_among_rivals_and_pays_for_the_place_when_it_is_over()
    {
        Today.Set("2026-02-20");
        Serve();
        LogIn();
        Assert.Equal(RankResultType.Unregistered, Score(5));
        Assert.Equal("", Reply(Api.Rank.GetGradeAsync(Season)).Grade);
        Assert.Equal(
            [RankResultType.Success, RankResultType.Success, RankResultType.AlreadyRegistered, RankResultType.GradeNotFound, RankResultType.SeasonNotFound],
            new[] { (Season, "Wood"), (Season, "Wood"), (Season, "Gold"), (Season, "Paper"), ("never", "Wood") }
                .Select(static it => (RankResultType)Reply(Api.Rank.UpdateGradeAsync(it.Item1, it.Item2)).ResultCode));

        Assert.Equal(RankResultType.Success, Score(300_000));
        Assert.Equal(RankResultType.Success, Score(200_000));
        var list = Reply(Api.Rank.ListAsync(Season, "Wood"));
        Assert.Equal((300_000, 300_000), (list.MyScore, list.RankingInfos[(int)list.MyRank - 1].Score));
        Assert.InRange(list.MyRank, 2, list.RankingInfos.Count - 1);
        Assert.Equal(list.RankingInfos.OrderByDescending(static row => row.Score), list.RankingInfos);
        Assert.Equal(list.RankingInfos.Count, list.GradeUserCount.Single(static grade => grade.GradeID == "Wood").UserCount);

        Score(99_000_000);
        Assert.Empty(Reply(Api.Gift.ListAsync(GiftSortType.PostedDatetime, true)).Gifts);
        Today.Set("2026-03-20");
        Assert.Equal(RankResultType.SeasonNotOpened, Score(1));
        for (var i = 0; i < 2; i++)
            Assert.Equal(("mail_season_place|1", 90), Reply(Api.Gift.ListAsync(GiftSortType.PostedDatetime, true)).Gifts
                .Select(static gift => (gift.Message, gift.FreeDiaAmount)).Single());
    }

    [Fact]
    public void An_account_moves_to_another_device_by_password_or_by_a_linked_sign_in()
    {
        Serve();
        var owner = LogIn().UserPublic.PublicUserId;
        var google = GuestPlatform.NewIdToken();
        Reply(Api.Migration.SetPasswordAsync("moth light"));
        Assert.Equal("", Reply(Api.Migration.MigrateGoogleAsync(new MigrationProviderGoogleInfo { IdToken = google })).LinkedUserId);
        Assert.True(Reply(Api.Migration.LinkGoogleAsync(new MigrationProviderGoogleInfo { IdToken = google })).Success);

        Preferences.DeleteAll();
        Assert.NotEqual(owner, LogIn().UserPublic.PublicUserId);
        Assert.False(Reply(Api.Migration.LinkGoogleAsync(new MigrationProviderGoogleInfo { IdToken = google })).Success);
        Assert.Equal(["title"], Refused(Api.Migration.MigratePasswordAsync(owner, "moth night")));
        foreach (var found in new[]
        {
            Reply(Api.Migration.MigratePasswordAsync(owner.ToLowerInvariant(), "moth light")),
            Reply(Api.Migration.MigrateGoogleAsync(new MigrationProviderGoogleInfo { IdToken = google })),
        })
        {
            Assert.Equal(owner, found.LinkedUserId);
            var token = Reply(Api.Migration.ExecuteAsync(found.OnetimeToken, "-1")).Token;
            Assert.Equal(token, Reply(Api.Migration.ExecuteAsync(found.OnetimeToken, "-1")).Token);
            Assert.Equal(owner, Reply(Api.Auth.LoginAsync("", token, "-1")).UserPublic.PublicUserId);
        }
    }

    [Fact]
    public void Guessing_a_password_ends_after_ten_tries_even_with_the_right_one()
    {
        Serve();
        var id = LogIn().UserPublic.PublicUserId;
        Reply(Api.Migration.SetPasswordAsync("right"));
        for (var i = 0; i < 10; i++)
            Refused(Api.Migration.MigratePasswordAsync(id, "wrong" + i));
        Assert.Equal(["title"], Refused(Api.Migration.MigratePasswordAsync(id, "right")));
    }

    [Fact]
    public void A_deleted_account_is_gone_and_its_token_opens_nothing()
    {
        Serve();
        var id = LogIn().UserPublic.PublicUserId;
        Reply(Api.Data.SaveAsync([Document("Stage", "1")]));
        Reply(Api.Auth.DeleteAsync("", ""));
        Reply(Api.Auth.DeleteAsync("", ""));
        Assert.Equal(["title"], Refused(Api.Data.LoadMoneyAsync()));

        // The device still has its custom token: it must be able to log in, but get no data of the deleted player.
        Assert.NotEqual(id, LogIn().UserPublic.PublicUserId);
        Assert.False(HasLostSomething);
        Assert.Empty(Reply(Api.Data.LoadMainCategoryAsync(["Stage"])).LoadDataInfos);
    }

    [Fact]
    public void Master_files_have_the_size_that_was_named_and_the_same_address_at_every_start()
    {
        Serve();
        var packs = Reply(Api.Master.GetAsync()).MasterTag.MasterTagPacks;
        Assert.Equal(["shop", "shop_item"], packs.Select(static pack => pack.Type).Order());
        using var http = new HttpClient();
        foreach (var pack in packs)
        {
            var file = Finish(http.GetByteArrayAsync(pack.DownloadUrl + "?638396640000000000"));
            Assert.Equal(pack.FileSize, file.Length);
            Assert.Equal((byte)'{', file[0]);
        }

        // The game identifies its cached files by these URLs.
        Serve();
        Assert.Equal(packs, Reply(Api.Master.GetAsync()).MasterTag.MasterTagPacks);
    }

    [Fact]
    public void In_maintenance_and_with_an_old_app_nobody_gets_further_than_the_notice()
    {
        Serve(Options with { InMaintenance = true });
        Assert.Throws<ApiAbortException>(static () => LogIn());
        Assert.Equal(["title"], Refused(Api.Auth.CreateAsync("")));
        Serve(Options with { OldestApp = new Version(99, 0) });
        Assert.Equal(["https://store.example/game", "title"], Refused(Api.System.CheckAsync("", "")));
    }

    [Fact]
    public void Every_method_answers()
    {
        Serve();
        LogIn();
        Reply(Api.System.GetMetadataAsync());
        Reply(Api.System.CheckAppAsync());
        Assert.InRange(Reply(Api.System.GetServerTimeAsync()).ServerTime, Today.GetUtcNow().ToUnixTimeMilliseconds() - 5000, long.MaxValue);
        Assert.Equal(HealthCheckResponse.Types.ServingStatus.Serving, Reply(Api.Health.CheckAsync("")).Status);
        Reply(Api.Shop.RegisterBirthdayAsync(1999, 8));
        Assert.Equal((1999, 8), (LogIn().BirthYear, Reply(Api.Auth.LoginAsync("", Preferences.GetText("FirebaseCustomToken"), "")).BirthMonth));
        Reply(Api.Migration.SetPasswordAsync("123456789"));
        Assert.True(Reply(Api.Migration.ListAsync()).Password);
        Reply(Api.Migration.UnlinkAsync(ProviderType.Password));
        Assert.False(Reply(Api.Migration.ListAsync()).Password);
        var transaction = Reply(Api.Shop.RegisterPurchaseTransactionAsync(2, "ember_pass", "USD", 79900)).TransactionId;
        Reply(Api.Shop.CancelPurchaseTransactionAsync(2, "ember_pass", transaction));
        Seen.Clear();
        Refused(Api.Shop.RegisterBirthdayAsync(1999, 13));
    }

    private (string Transaction, (string, string) Receipt) Buy(string item)
    {
        var product = item.Replace("ember_", "emberwatch.", StringComparison.Ordinal);
        var transaction = Reply(Api.Shop.RegisterPurchaseTransactionAsync((int)StoreType.Android, item, "USD", 19900)).TransactionId;
        var receipt = Till.Pay(product);
        Reply(Purchase(product, transaction, receipt));
        return (transaction, receipt);
    }

    private static Task<IApiRequest<ShopPurchaseRequest, ShopPurchaseResponse>> Purchase(string product, string transaction, (string Id, string Pay) receipt) =>
        Api.Shop.PurchaseAsync(product, transaction, "1002", receipt.Id, receipt.Pay, 1, "USD", 19900);

    [Fact]
    public void Who_rests_three_days_is_overtaken_and_who_doubles_the_score_overtakes()
    {
        EnterSeason();
        Score(350_000);
        var place = Place();
        Today.Set("2026-02-22");
        var rested = Place();
        Assert.True(rested >= place + 8, $"{place} -> {rested}");
        Score(700_000);
        Assert.True(Place() <= rested - 15, $"{rested} -> {Place()}");

        static long Place() => Reply(Api.Rank.ListAsync(Season, "Wood")).MyRank;
    }

    [Fact]
    public void The_score_that_counts_keeps_its_hero()
    {
        EnterSeason();
        Score(5_000_000, "first");
        Assert.Equal(RankResultType.Success, Score(100, "weak"));
        Assert.Equal((5_000_000, "first"), Mine());
        Score(5_000_000, "again");
        Assert.Equal((5_000_000, "again"), Mine());
        Score(100, "forced", RankAddType.AddForce);
        Assert.Equal((100, "forced"), Mine());

        static (long, string) Mine()
        {
            var table = Reply(Api.Rank.ListAsync(Season, "Wood"));
            return (table.MyScore, table.RankingInfos[(int)table.MyRank - 1].Profile);
        }
    }

    private void EnterSeason()
    {
        Today.Set("2026-02-19");
        Serve();
        LogIn();
        Reply(Api.Rank.UpdateGradeAsync(Season, "Wood"));
    }

    private static RankResultType Score(long score, string profile = "{}", RankAddType how = RankAddType.Add) =>
        (RankResultType)Reply(Api.Rank.UpdateAsync(Season, (int)how, score, profile, false)).ResultCode;

    /// <summary>Expects the call to fail with an error dialog. Returns where the player is led afterwards.</summary>
    private IEnumerable<string> Refused<TReq, TRes>(Task<IApiRequest<TReq, TRes>> call) where TReq : class where TRes : class
    {
        Seen.Clear();
        Assert.Throws<ApiAbortException>(() => Finish(call));
        return Seen.Skip(1);
    }
}
