using USM;

namespace HVT;

/// <summary>Base class for products in a shop.</summary>
[RequireComponent(typeof(UiRect))]
public abstract class ProductSlotBase : Component
{
    private Action<ProductSlotBase>? _clickListener;

    public ProductCache Cache { get; protected set; } = null!;

    public abstract void Setup(ProductCache product);

    public void SetListener(Action<ProductSlotBase> listener) => _clickListener = listener;

    public void EventClick() => _clickListener?.Invoke(this);
}

/// <summary>A product with its reward and price. Currently unused.</summary>
public sealed class ProductSlot : ProductSlotBase
{
    public ItemSlotBase reward = null!;
    public CurrencyUi cost = null!;

    public override void Setup(ProductCache product)
    {
        Cache = product;
        reward.Setup(product.GetRewards().initItems[0]);
        cost.Setup(product.GetCost()!.Value);
    }
}

/// <summary>A product with a button for each way to pay, and marks for discounts and sold-out products.</summary>
public abstract class PurchaseSlot : ProductSlotBase
{
    public PopupButton_Currency btn_ad = null!, btn_free = null!, btn_currency = null!;
    public SceneObject obj_alreadyBought = null!, obj_sale = null!;

    public override void Setup(ProductCache product)
    {
        Cache = product;
        var row = product.Info;
        obj_alreadyBought.SetActive(product.GetLeftBuyCount() == 0);
        obj_sale.SetActive(row.banner != 0);
        btn_free.Object.SetActive(row.pay_type == EPayType.Free);
        btn_ad.Object.SetActive(row.pay_type == EPayType.Ad);
        btn_currency.Object.SetActive(row.pay_type == EPayType.Currency);
        if (product.GetCost() is { } cost)
            btn_currency.SetCurrency(cost.key, cost.amount);
    }

    protected override void OnCreate()
    {
        btn_ad.SetListener(EventClick);
        btn_free.SetListener(EventClick);
        btn_currency.SetListener(EventClick);
    }
}

public sealed class Shop_Daily_Slot : PurchaseSlot
{
    public ItemSlotBase reward = null!;
    public Text text_name = null!;
    public UiStateMachineBehaviour usm_bg = null!;

    public override void Setup(ProductCache product)
    {
        base.Setup(product);
        var firstReward = product.GetRewards().initItems[0];
        usm_bg.Play(product.Info.pay_type is EPayType.Free or EPayType.Ad ? "Free" : firstReward.type == EItemType.Equip ? "Equip" : "Currency");
        text_name.Value = product.Info.Name_Localized;
        reward.Setup(firstReward);
    }
}

/// <summary>A shop slot that sells gold or gems.</summary>
public sealed class Shop_Gold_Slot : PurchaseSlot
{
    public Image img_productIcon = null!;
    public Text text_productAmount = null!;
    public SceneObject obj_firstBuy = null!;
    public CurrencyUi currency_firstBuy = null!;

    public override void Setup(ProductCache product)
    {
        base.Setup(product);
        var isRealMoney = product.Info.pay_type == EPayType.IAP;
        if (isRealMoney)
        {
            btn_currency.Object.SetActive(true);
            btn_currency.SetString(product.GetPriceLabel());
        }
        btn_currency.text.Object.SetActive(isRealMoney);
        btn_currency.currency.Object.SetActive(!isRealMoney);

        img_productIcon.Sprite = SpriteAtlasManager.Get(product.Info.resource);
        var firstReward = product.GetRewards().initItems[0];
        // The first purchase gives twice the amount: show half of it as a bonus.
        var isDoubled = product.Info is { category: EProductCategory.Shop_Gem, sub_category: EProductSubCategory.shop_gem_first };
        obj_firstBuy.SetActive(isDoubled);
        var amount = isDoubled ? firstReward.amount / 2 : firstReward.amount;
        text_productAmount.Value = amount.ToNumString();
        if (!isDoubled)
            return;
        currency_firstBuy.amountFormat = "+{0}";
        currency_firstBuy.Setup(firstReward.key, amount);
    }
}
