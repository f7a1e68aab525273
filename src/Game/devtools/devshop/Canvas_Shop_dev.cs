using System.Diagnostics;
using Bramwick.QA;

namespace HVT;

/// <summary>A free shop for developers. The buttons only work in development builds.</summary>
[ResourcePath("UI/Outgame/Canvas_Shop_dev")]
public sealed class Canvas_Shop_dev : UiView
{
    private const int ItemsPerClick = 3;

    /// <summary>Buttons for the five equipment ranks, gems and energy.</summary>
    public Button[] btn = [];

    /// <summary>Buttons that open the gear tab.</summary>
    public Button[] btn_alpha_ = [];

    protected override void OnCreate()
    {
        base.OnCreate();
        AddClickHandlers();
    }

    [Conditional(QAManager.DEFINE_CONDITION)]
    private void AddClickHandlers()
    {
        for (var i = 0; i < 5; i++)
        {
            var rank = i + 1;
            btn[i].AddClickHandler(() => BuyTier(rank).Forget());
        }
        btn[5].AddClickHandler(static () => AddCurrency(CurrencyKey.Gem, 100).Forget());
        btn[6].AddClickHandler(static () => AddCurrency(CurrencyKey.Energy, 10).Forget());
        foreach (var button in btn_alpha_)
            button.AddClickHandler(static () => UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.Gear));
    }

    private static async Task BuyTier(int rank)
    {
        var rows = Table.Equip.Values.Where(row => (int)row.equip_rank == rank).ToList();
        if (rows.Count == 0)
            return;
        var items = Enumerable.Range(0, ItemsPerClick).Select(_ => new EquipmentData(rows.SelectRandom()!.key_number)).ToList();
        await Player.Equipment.SendRequest_AddItemsToInventory(items);
        Canvas_ItemResult.Present(items.ConvertAll(static item => new ItemData(item.key, 1, EItemType.Equip)));
    }

    private static Task AddCurrency(int currency, long amount)
    {
        Player.Currency.Add(new ItemData(currency, amount));
        return Player.DbContext.SaveChanges(false);
    }
}
