namespace HVT;

/// <summary>The icon and amount of a currency.</summary>
public sealed class CurrencyUi : Component
{
    public Image icon = null!;
    public Text text = null!;

    /// <summary>Format of the amount, such as "x{0}" or "+{0}". If empty, only the number is shown.</summary>
    public string amountFormat { get; set; } = "";

    public void Setup(ItemData item) => Setup(item.key, item.amount);

    public void Setup(int key, long amount)
    {
        text.Object.Get<CountingText>()?.Set(amount, Write);
        Setup(key, Write(amount));
    }

    /// <summary>
    /// Like <see cref="Setup(int, long)"/>, but animates the change if the text has a <see cref="CountingText"/>.
    /// </summary>
    public void CountTo(int key, long amount)
    {
        if (text.Object.Get<CountingText>() is not { } countingText)
        {
            Setup(key, amount);
            return;
        }
        ShowIcon(key);
        countingText.CountTo(amount, Write);
    }

    public void Setup(int key, string amount)
    {
        ShowIcon(key);
        text.Object.Get<CountingText>()?.Stop();
        text.Value = amount;
        if (text.Object.Parent is { } parent)
            Layout.RebuildNow(parent);
    }

    private void ShowIcon(int key) => icon.Sprite = SpriteAtlasManager.Get(Table.Currency[key].resource_icon);

    private string Write(long amount) =>
        amountFormat.Length == 0 ? amount.ToNumString() : string.Format(amountFormat, amount.ToNumString());
}

/// <summary>Shows the player's gems, and updates when their number changes.</summary>
public sealed class UI_PlayerCurrency : Component
{
    public enum ECurrencyDisplay
    {
        Gem = 0,
    }

    public CurrencyUi ui = null!;

    public void SetUp(ECurrencyDisplay display) => Refresh();

    public void Refresh() => ui.Setup(CurrencyKey.Gem, Player.Currency.Get(CurrencyKey.Gem));

    protected override void OnEnable() => UiEventManager<UiEvent>.Instance.Register(this, UiEvent.UpdateCurrency, _ => Refresh());

    protected override void OnDisable() => UiEventManager<UiEvent>.Instance.Unregister(this);
}
