using Newtonsoft.Json;
using Qel.Common.Network;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;

namespace Qel.Common;

/// <summary>Tests saving, currencies and gifts.</summary>
public sealed partial class GrpcClientTest
{
    private const int SampleCount = 5;

    private readonly List<string> giftIdList = [];

    public sealed record SampleItem(int ItemIndex, int ItemAmount);

    public sealed record SampleCharacter(int CharacterIndex, int CharacterType);

    /// <summary>A sample document for testing saves.</summary>
    public sealed record SampleData(string MainCategory, string SubCategory, string Json, string Description)
    {
        public SampleData(string mainCategory, string subCategory, SampleItem item, string description)
            : this(mainCategory, subCategory, JsonConvert.SerializeObject(item, Formatting.Indented), description) { }

        public SampleData(string mainCategory, string subCategory, SampleCharacter character, string description)
            : this(mainCategory, subCategory, JsonConvert.SerializeObject(character, Formatting.Indented), description) { }
    }

    public void SaveSamples()
    {
        var samples = new List<SampleData>();
        for (var i = 0; i < SampleCount; i++)
            samples.Add(new SampleData("item", $"{100000 + i}", new SampleItem(100000 + i, 300 * (i + 1)), "item info"));
        for (var i = 0; i < SampleCount; i++)
            samples.Add(new SampleData("character", $"{1000000 + i}", new SampleCharacter(1000000 + i, i + 1), "character Info"));
        SaveJson(samples).Forget();
    }

    public static async Task SaveJson(List<SampleData> samples)
    {
        var request = QelHelper.CreateSaveRequestData(
            samples.ConvertAll(static it => QelHelper.SetSaveRequestData(it.MainCategory, it.SubCategory, it.Json, it.Description)));
        try
        {
            await Api.Data.SaveAsync(request);
        }
        catch (Exception error)
        {
            Log.Error("Harness", "SaveAsync Error : " + error);
        }
    }

    public static async Task LoadMainCategory(params string[] categories)
    {
        try
        {
            foreach (var info in (await Api.Data.LoadMainCategoryAsync(categories)).Response!.LoadDataInfos)
                LogSample(info);
        }
        catch (Exception error)
        {
            Log.Error("Harness", "LoadMainCategoryAsync : " + error);
        }
    }

    public static async Task LoadJson(string mainCategory, string subCategory)
    {
        try
        {
            LogSample((await Api.Data.LoadAsync(mainCategory, subCategory)).Response!.LoadDataInfo);
        }
        catch (Exception error)
        {
            Log.Error("Harness", "LoadAsync : " + error);
        }
    }

    /// <summary>
    /// Adds premium currencies, then refreshes the displayed balance. The server handles both calls in order, so the first
    /// one isn't awaited.
    /// </summary>
    public void AddMoney()
    {
        QelHelper.UpdateServerFreeMoney(100, 200, 300, "test").Forget();
        UpdateServerMoneyData().Forget();
    }

    public async Task UpdateServerMoneyData()
    {
        var money = await QelHelper.LoadServerMoney();
        text_dia.Value = money is null ? "fail" : $"[F]{money.FreeDiaAmount}[P]{money.PaidDiaAmount}";
        text_ruby.Value = money is null ? "fail" : $"[F]{money.FreeRubyAmount}[P]{money.PaidRubyAmount}";
        text_stone.Value = money is null ? "fail" : $"[F]{money.FreeStoneAmount}[P]{money.PaidStoneAmount}";
    }

    public Task TestGiftList() => ShowResponse(async () =>
    {
        var reply = (await Api.Gift.ListAsync(GiftSortType.PostedDatetime, true)).Response;
        giftIdList.AddRange(reply?.Gifts.Select(static gift => gift.GiftId) ?? []);
        return reply;
    });

    public Task TestGiftReceive() => ShowResponse(async () => (await Api.Gift.ReceiveAsync([.. giftIdList])).Response);

    public Task TestGiftHistory() => ShowResponse(static async () => (await Api.Gift.ListHistoryAsync()).Response);

    private static void LogSample(LoadDataInfo info)
    {
        if (info.MainCategory == "item" && JsonConvert.DeserializeObject<SampleItem>(info.Data) is { } item)
            Log.Info("Harness", $"SampleItem Index = {item.ItemIndex} Amount = {item.ItemAmount}");
        else if (info.MainCategory == "character" && JsonConvert.DeserializeObject<SampleCharacter>(info.Data) is { } character)
            Log.Info("Harness", $"SampleCharacter Index = {character.CharacterIndex} Type = {character.CharacterType}");
    }
}
