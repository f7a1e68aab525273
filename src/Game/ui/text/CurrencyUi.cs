using System.Globalization;
using Emberwatch.Engine;

namespace HVT;

/// <summary>Icon and amount of a currency.</summary>
public sealed class CurrencyUi : Component
{
    public Image icon = null!;
    public Text text = null!;

    /// <summary>"x{0}", "+{0}"; empty for the bare amount.</summary>
    public string amountFormat { get; set; } = "";

    public void Setup(ItemData item) => Setup(item.key, item.amount);

    public void Setup(int key, long amount)
    {
        var number = amount.ToNumString();
        Setup(key, amountFormat.Length == 0 ? number : string.Format(CultureInfo.InvariantCulture, amountFormat, number));
    }

    public void Setup(int key, string amount)
    {
        icon.Sprite = SpriteAtlasManager.Get(Table.Currency[key].resource_icon);
        text.Value = amount;
        if (text.Object.Parent is { } around)
            Layout.RebuildNow(around);
    }
}

/// <summary>The player's gems, always up to date.</summary>
public sealed class UI_PlayerCurrency : Component
{
    public enum ECurrencyDisplay
    {
        Gem = 0,
    }

    private const int Gem = 100002;

    public CurrencyUi ui = null!;

    public void SetUp(ECurrencyDisplay display) => Refresh();

    public void Refresh() => ui.Setup(Gem, UiServices.CurrencyAmount(Gem));

    protected override void OnEnable() => UiEventManager<UiEvent>.Instance.Register(this, UiEvent.UpdateCurrency, _ => Refresh());

    protected override void OnDisable() => UiEventManager<UiEvent>.Instance.Unregister(this);
}
