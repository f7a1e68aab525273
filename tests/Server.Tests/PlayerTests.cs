using Emberwatch.Engine;
using Emberwatch.Server.Persistence;
using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;

namespace Emberwatch.Server.Tests;

public sealed class PlayerTests : ServerTestBase
{
    private const string Season = "moon_0030";

    [Fact]
    public void A_player_gets_the_saved_data_back_after_a_restart()
    {
        StartServer();
        var first = LogIn();
        Assert.Empty(GetResponse(Api.Data.LoadMainCategoryAsync(["Stage"])).LoadDataInfos);
        GetResponse(Api.Data.SaveAsync([CreateDocument("Stage", "{\"a\":1}"), CreateDocument("Mail", "[]"), CreateDocument("Other", "x")]));
        GetResponse(Api.Data.SaveAsync([CreateDocument("Stage", "{\"a\":2}"), CreateDocument("Mail", "")]));

        StartServer();
        HeadlessHost.Reset();
        var again = LogIn();

        Assert.Equal(first.UserPublic, again.UserPublic);
        Assert.NotEqual(first.GameAuthToken, again.GameAuthToken);
        var loaded = GetResponse(Api.Data.LoadMainCategoryAsync(["Stage", "Mail", "Stage", "Never"])).LoadDataInfos;
        Assert.Equal(("Stage", "{\"a\":2}"), (loaded.Single().MainCategory, loaded[0].Data));
        Assert.Equal("x", GetResponse(Api.Data.LoadAsync("Other", "none")).LoadDataInfo.Data);
        Assert.Null(GetResponse(Api.Data.LoadAsync("Other", "else")).LoadDataInfo);
    }

    [Theory]
    [InlineData("players.db")]
    [InlineData("certificate.pem")]
    [InlineData("roots.pem")]
    public void A_damaged_server_file_doesnt_prevent_a_login(string file)
    {
        StartServer();
        LogIn();
        StopServer();
        File.WriteAllText(Path.Combine(ServerFolder, file), "-----BEGIN NOTHING-----");
        StartServer();
        Assert.NotNull(LogIn());
    }

    [Fact]
    public void A_changed_character_in_the_certificate_doesnt_prevent_a_login()
    {
        const string curve = "AwEH";
        StartServer();
        StopServer();
        var path = Path.Combine(ServerFolder, "certificate.pem");
        var pem = File.ReadAllText(path);
        var key = pem.LastIndexOf(curve, StringComparison.Ordinal);
        File.WriteAllText(path, pem[..key] + "AwEI" + pem[(key + curve.Length)..]);
        StartServer();
        Assert.NotNull(LogIn());
    }

    [Fact]
    public void A_failed_start_releases_the_files_for_the_next_one()
    {
        var obstacle = Directory.CreateDirectory(Path.Combine(ServerFolder, "certificate.pem"));
        Assert.Equal(DiskError.Inaccessible, DiskErrors.Classify(Assert.ThrowsAny<Exception>(() => StartServer())));
        Assert.Empty(Directory.GetFiles(ServerFolder, "*.new"));
        obstacle.Delete();
        StartServer();
        Assert.NotNull(LogIn());
    }

    [Fact]
    public void The_last_player_is_found_even_if_the_clock_was_set_back()
    {
        ServerClock.Set("2026-03-20");
        StartServer();
        LogIn();
        Preferences.DeleteAll();
        ServerClock.Set("2026-02-20");
        var last = LogIn().UserPublic.PublicUserId;
        Preferences.DeleteAll();
        Preferences.SetSecret("FirebaseCustomToken", RepairToken("", "")!);
        Assert.Equal(last, LogIn().UserPublic.PublicUserId);
    }

    [Fact]
    public void An_invalid_token_leads_to_the_player_of_the_sign_in_or_to_the_last_player_but_never_to_a_deleted_one()
    {
        StartServer();
        var first = LogIn().UserPublic.PublicUserId;
        var signIn = Platform.VerifyIdToken(Preferences.GetText("GuestSignIn"))!;
        Preferences.DeleteAll();
        var last = LogIn().UserPublic.PublicUserId;
        Assert.Null(RepairToken(Preferences.GetText("FirebaseCustomToken"), signIn));

        Assert.Equal(last, FindPlayer("", ""));
        Assert.Equal(last, FindPlayer("from a newer backup", "a sign-in too"));
        Assert.Equal(first, FindPlayer("another one", signIn));
        Assert.Equal(last, FindPlayer("", signIn, first));
        Assert.Equal(first, FindPlayer("", "", last));
        Assert.Null(FindPlayer("", signIn, last, first));

        string? FindPlayer(string token, string signIn, params string[] deletedPlayers)
        {
            if (RepairToken(token, signIn, deletedPlayers) is not { } repairedToken)
                return null;
            Assert.True(token.Length == 0 || token == repairedToken);
            var found = GetResponse(Api.Auth.LoginAsync("", repairedToken, "-1")).UserPublic.PublicUserId;
            LogIn(); // makes this player the last one again
            return found;
        }
    }

    [Fact]
    public void A_folder_readable_by_others_is_made_private_at_the_next_start()
    {
        if (System.OperatingSystem.IsWindows())
            return;
        Directory.CreateDirectory(ServerFolder, (UnixFileMode)0b111_101_101);
        StartServer();
        Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute, File.GetUnixFileMode(ServerFolder));
    }

    [Fact]
    public void Free_gems_are_spent_first_and_balances_never_get_negative()
    {
        StartServer();
        LogIn();
        Buy("ember_starter");
        var gift = GetResponse(Api.Gift.ListAsync(GiftSortType.PostedDatetime, true)).Gifts.Single();
        GetResponse(Api.Gift.ReceiveAsync([gift.GiftId]));
        GetResponse(Api.Data.UpdateMoneyAsync(50, 0, 7, ""));

        var spent = GetResponse(Api.Data.UpdateMoneyAsync(-60, 0, 0, ""));
        Assert.Equal((-50, -10, gift.PaidDiaAmount - 10), (spent.FreeDiaAmount, spent.PaidDiaAmount, spent.PaidDiaAfterAmount));
        var tooMuch = GetResponse(Api.Data.UpdateMoneyAsync(long.MinValue, 0, -8, ""));
        Assert.Equal((gift.PaidDiaAmount - 10, 0, -7), (tooMuch.PaidDiaBeforeAmount, tooMuch.PaidDiaAfterAmount, tooMuch.FreeStoneAmount));
        GetResponse(Api.Data.UpdateFreeMoneyAsync(long.MaxValue, 0, 0, ""));
        GetResponse(Api.Data.UpdateMoneyAsync(long.MaxValue, 0, 0, ""));
        Assert.Equal(int.MaxValue, GetTotalGems(GetResponse(Api.Data.LoadMoneyAsync())));
    }

    [Fact]
    public void A_purchase_arrives_once_as_a_gift_that_can_be_claimed_once()
    {
        StartServer();
        LogIn();
        var (transaction, receipt) = Buy("ember_starter");

        GetResponse(Purchase("emberwatch.starter", transaction, receipt));
        Assert.Equal(["title"], ExpectError(Purchase("emberwatch.starter", "another", receipt)));
        Assert.Equal(["title"], ExpectError(Purchase("emberwatch.starter", transaction, ("forged", "1"))));
        Assert.Equal(["title"], ExpectError(Purchase("emberwatch.hamper", transaction, Platform.Pay("emberwatch.starter"))));

        var gift = GetResponse(Api.Gift.ListAsync(GiftSortType.PostedDatetime, true)).Gifts.Single();
        Assert.Equal(("product_starter", "package_47001"), (gift.Message, gift.Item));
        var received = GetResponse(Api.Gift.ReceiveAsync(["gone", gift.GiftId, gift.GiftId]));
        Assert.Equal((gift.PaidDiaAmount, gift.PaidDiaAmount, 1), (received.PaidDiaAmount, received.PaidDiaAfterAmount, received.ReceivedGiftIds.Count));
        Assert.Empty(GetResponse(Api.Gift.ListAsync(GiftSortType.PostedDatetime, true)).Gifts);
        Assert.Equal(gift.GiftId, GetResponse(Api.Gift.ListHistoryAsync()).Gifts.Single().GiftId);
        Assert.Equal(["title"], ExpectError(Api.Gift.ReceiveAsync([gift.GiftId])));
        Assert.Equal(gift.PaidDiaAmount, GetTotalGems(GetResponse(Api.Data.LoadMoneyAsync())));
    }

    [Fact]
    public void A_season_ranks_the_player_among_rivals_and_rewards_the_rank_when_it_ends()
    {
        ServerClock.Set("2026-02-20");
        StartServer();
        LogIn();
        Assert.Equal(RankResultType.Unregistered, SendScore(5));
        Assert.Equal("", GetResponse(Api.Rank.GetGradeAsync(Season)).Grade);
        Assert.Equal(
            [RankResultType.Success, RankResultType.Success, RankResultType.AlreadyRegistered, RankResultType.GradeNotFound, RankResultType.SeasonNotFound],
            new[] { (Season, "Wood"), (Season, "Wood"), (Season, "Gold"), (Season, "Paper"), ("never", "Wood") }
                .Select(static it => (RankResultType)GetResponse(Api.Rank.UpdateGradeAsync(it.Item1, it.Item2)).ResultCode));

        Assert.Equal(RankResultType.Success, SendScore(300_000));
        Assert.Equal(RankResultType.Success, SendScore(200_000));
        var list = GetResponse(Api.Rank.ListAsync(Season, "Wood"));
        Assert.Equal((300_000, 300_000), (list.MyScore, list.RankingInfos[(int)list.MyRank - 1].Score));
        Assert.InRange(list.MyRank, 2, list.RankingInfos.Count - 1);
        Assert.Equal(list.RankingInfos.OrderByDescending(static row => row.Score), list.RankingInfos);
        Assert.Equal(list.RankingInfos.Count, list.GradeUserCount.Single(static grade => grade.GradeID == "Wood").UserCount);

        SendScore(99_000_000);
        Assert.Empty(GetResponse(Api.Gift.ListAsync(GiftSortType.PostedDatetime, true)).Gifts);
        ServerClock.Set("2026-03-20");
        Assert.Equal(RankResultType.SeasonNotOpened, SendScore(1));
        for (var i = 0; i < 2; i++)
            Assert.Equal(("mail_season_place|1", 90), GetResponse(Api.Gift.ListAsync(GiftSortType.PostedDatetime, true)).Gifts
                .Select(static gift => (gift.Message, gift.FreeDiaAmount)).Single());
    }

    [Fact]
    public void An_account_moves_to_another_device_by_password_or_by_a_linked_sign_in()
    {
        StartServer();
        var owner = LogIn().UserPublic.PublicUserId;
        var google = TestPlatform.CreateIdToken();
        GetResponse(Api.Migration.SetPasswordAsync("moth light"));
        Assert.Equal("", GetResponse(Api.Migration.MigrateGoogleAsync(new MigrationProviderGoogleInfo { IdToken = google })).LinkedUserId);
        Assert.True(GetResponse(Api.Migration.LinkGoogleAsync(new MigrationProviderGoogleInfo { IdToken = google })).Success);

        Preferences.DeleteAll();
        Assert.NotEqual(owner, LogIn().UserPublic.PublicUserId);
        Assert.False(GetResponse(Api.Migration.LinkGoogleAsync(new MigrationProviderGoogleInfo { IdToken = google })).Success);
        Assert.Equal(["title"], ExpectError(Api.Migration.MigratePasswordAsync(owner, "moth night")));
        foreach (var found in new[]
        {
            GetResponse(Api.Migration.MigratePasswordAsync(owner.ToLowerInvariant(), "moth light")),
            GetResponse(Api.Migration.MigrateGoogleAsync(new MigrationProviderGoogleInfo { IdToken = google })),
        })
        {
            Assert.Equal(owner, found.LinkedUserId);
            var token = GetResponse(Api.Migration.ExecuteAsync(found.OnetimeToken, "-1")).Token;
            Assert.Equal(token, GetResponse(Api.Migration.ExecuteAsync(found.OnetimeToken, "-1")).Token);
            Assert.Equal(owner, GetResponse(Api.Auth.LoginAsync("", token, "-1")).UserPublic.PublicUserId);
        }
    }

    [Fact]
    public void After_ten_wrong_passwords_even_the_right_one_is_rejected()
    {
        StartServer();
        var id = LogIn().UserPublic.PublicUserId;
        GetResponse(Api.Migration.SetPasswordAsync("right"));
        for (var i = 0; i < 10; i++)
            ExpectError(Api.Migration.MigratePasswordAsync(id, "wrong" + i));
        Assert.Equal(["title"], ExpectError(Api.Migration.MigratePasswordAsync(id, "right")));
    }

    [Fact]
    public void A_deleted_account_is_gone_and_its_token_gives_no_access_to_it()
    {
        StartServer();
        var id = LogIn().UserPublic.PublicUserId;
        GetResponse(Api.Data.SaveAsync([CreateDocument("Stage", "1")]));
        GetResponse(Api.Auth.DeleteAsync("", ""));
        GetResponse(Api.Auth.DeleteAsync("", ""));
        Assert.Equal(["title"], ExpectError(Api.Data.LoadMoneyAsync()));

        // The device still has its custom token: it must be able to log in, but get no data of the deleted player.
        Assert.NotEqual(id, LogIn().UserPublic.PublicUserId);
        Assert.False(HasUnreportedDataLoss);
        Assert.Empty(GetResponse(Api.Data.LoadMainCategoryAsync(["Stage"])).LoadDataInfos);
    }

    [Fact]
    public void Master_files_have_the_announced_size()
    {
        StartServer();
        var packs = GetResponse(Api.Master.GetAsync()).MasterTag.MasterTagPacks;
        Assert.Equal(["shop", "shop_item"], packs.Select(static pack => pack.Type).Order());
        using var http = new HttpClient(new HttpClientHandler { ServerCertificateCustomValidationCallback = HttpClientHandler.DangerousAcceptAnyServerCertificateValidator });
        foreach (var pack in packs)
        {
            var file = Finish(http.GetByteArrayAsync(pack.DownloadUrl + "?638396640000000000"));
            Assert.Equal(pack.FileSize, file.Length);
            Assert.Equal((byte)'{', file[0]);
        }
    }

    [Fact]
    public void Maintenance_and_outdated_apps_block_every_call()
    {
        StartServer(Options with { InMaintenance = true });
        Assert.Throws<ApiAbortException>(static () => LogIn());
        Assert.Equal(["title"], ExpectError(Api.Auth.CreateAsync("")));
        StartServer(Options with { MinAppVersion = new Version(99, 0) });
        Assert.Equal(["https://store.example/game", "title"], ExpectError(Api.System.CheckAsync("", "")));
    }

    [Fact]
    public void Every_method_responds()
    {
        StartServer();
        LogIn();
        GetResponse(Api.System.GetMetadataAsync());
        GetResponse(Api.System.CheckAppAsync());
        Assert.InRange(GetResponse(Api.System.GetServerTimeAsync()).ServerTime, ServerClock.GetUtcNow().ToUnixTimeMilliseconds() - 5000, long.MaxValue);
        Assert.Equal(HealthCheckResponse.Types.ServingStatus.Serving, GetResponse(Api.Health.CheckAsync("")).Status);
        GetResponse(Api.Shop.RegisterBirthdayAsync(1999, 8));
        Assert.Equal((1999, 8), (LogIn().BirthYear, GetResponse(Api.Auth.LoginAsync("", Preferences.GetText("FirebaseCustomToken"), "")).BirthMonth));
        GetResponse(Api.Migration.SetPasswordAsync("123456789"));
        Assert.True(GetResponse(Api.Migration.ListAsync()).Password);
        GetResponse(Api.Migration.UnlinkAsync(ProviderType.Password));
        Assert.False(GetResponse(Api.Migration.ListAsync()).Password);
        var transaction = GetResponse(Api.Shop.RegisterPurchaseTransactionAsync(2, "ember_pass", "USD", 79900)).TransactionId;
        GetResponse(Api.Shop.CancelPurchaseTransactionAsync(2, "ember_pass", transaction));
        ShownToPlayer.Clear();
        ExpectError(Api.Shop.RegisterBirthdayAsync(1999, 13));
    }

    private (string Transaction, (string, string) Receipt) Buy(string item)
    {
        var product = item.Replace("ember_", "emberwatch.", StringComparison.Ordinal);
        var transaction = GetResponse(Api.Shop.RegisterPurchaseTransactionAsync((int)StoreType.Android, item, "USD", 19900)).TransactionId;
        var receipt = Platform.Pay(product);
        GetResponse(Purchase(product, transaction, receipt));
        return (transaction, receipt);
    }

    private static Task<IApiRequest<ShopPurchaseRequest, ShopPurchaseResponse>> Purchase(string product, string transaction, (string Id, string Pay) receipt) =>
        Api.Shop.PurchaseAsync(product, transaction, "1002", receipt.Id, receipt.Pay, 1, "USD", 19900);

    [Fact]
    public void Rivals_overtake_an_inactive_player_who_passes_them_again_with_twice_the_score()
    {
        EnterSeason();
        SendScore(350_000);
        var place = GetRank();
        ServerClock.Set("2026-02-22");
        var laterRank = GetRank();
        Assert.True(laterRank >= place + 8, $"{place} -> {laterRank}");
        SendScore(700_000);
        Assert.True(GetRank() <= laterRank - 15, $"{laterRank} -> {GetRank()}");

        static long GetRank() => GetResponse(Api.Rank.ListAsync(Season, "Wood")).MyRank;
    }

    [Fact]
    public void The_best_score_keeps_the_profile_that_was_sent_with_it()
    {
        EnterSeason();
        SendScore(5_000_000, "first");
        Assert.Equal(RankResultType.Success, SendScore(100, "weak"));
        Assert.Equal((5_000_000, "first"), Mine());
        SendScore(5_000_000, "again");
        Assert.Equal((5_000_000, "again"), Mine());
        SendScore(100, "forced", RankAddType.AddForce);
        Assert.Equal((100, "forced"), Mine());

        static (long, string) Mine()
        {
            var table = GetResponse(Api.Rank.ListAsync(Season, "Wood"));
            return (table.MyScore, table.RankingInfos[(int)table.MyRank - 1].Profile);
        }
    }

    private void EnterSeason()
    {
        ServerClock.Set("2026-02-19");
        StartServer();
        LogIn();
        GetResponse(Api.Rank.UpdateGradeAsync(Season, "Wood"));
    }

    private static RankResultType SendScore(long score, string profile = "{}", RankAddType addType = RankAddType.Add) =>
        (RankResultType)GetResponse(Api.Rank.UpdateAsync(Season, (int)addType, score, profile, false)).ResultCode;

    /// <summary>Expects the call to fail with an error dialog. Returns where the player is led afterwards.</summary>
    private IEnumerable<string> ExpectError<TReq, TRes>(Task<IApiRequest<TReq, TRes>> call) where TReq : class where TRes : class
    {
        ShownToPlayer.Clear();
        Assert.Throws<ApiAbortException>(() => Finish(call));
        return ShownToPlayer.Skip(1);
    }
}
