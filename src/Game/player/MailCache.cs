/// <summary>A mail in the inbox, with a gift or only a message.</summary>
public sealed class MailCache(MailData data)
{
    private readonly MailData _data = data;
    private bool _isClaiming;

    /// <summary>
    /// The text of the mail. If the server has sent a localization key with values ("mail_season_place|3"), the text is in the
    /// current language.
    /// </summary>
    public string Content => (_data.message ?? "").Split('|') is [var key, .. var values] && LocalizationManager.controller.IsLocalizedStringExist(key)
        ? LocalizationManager.Format(key, values)
        : _data.message ?? "";

    public DateTime? LimitTime => _data.limitTime;
    public bool Received => _data.received;
    public bool HasExpired => LimitTime?.ToUniversalTime() < ServerTime.UtcNow;

    public bool IsCacheOf(MailData mail) => _data == mail;

    public bool HasReward() => _data.serverMoney is not null || _data.rewards.Count > 0;

    /// <summary>Always false: whether a mail was read is not stored.</summary>
    public bool WasRead() => false;

    /// <param name="rolled">Whether to return what was actually granted. Only for received mails.</param>
    public List<ItemData> GetAllRewards(bool rolled)
    {
        var rewards = new List<ItemData>();
        if (_data.serverMoney is { } gems)
            rewards.Add(gems);
        if (_data.rewards.Count > 0)
            rewards.AddRange(rolled ? _data.rolledRewards : _data.rewards);
        return rewards;
    }

    public async Task<bool> SendRequest_ReceiveReward()
    {
        if (Received || _isClaiming)
            return Player.FailWith(EPlayerError._AlreadyReceived);
        if (!HasReward())
            return Player.FailWith(EPlayerError.Mail_NoRewards);
        if (HasExpired)
            return Player.FailWith(EPlayerError._Unknown); // the server would reject the claim with an error that returns to the title
        _isClaiming = true;
        var isReceived = await Player.DbContext.Database.ReceiveGift(_data);
        _isClaiming = false;
        if (!isReceived)
            return Player.FailWith(EPlayerError._Unknown);
        if (_data.serverMoney is not null)
            Player.Currency.Notify_CurrencyChanged();
        GrantRewards();
        await Player.DbContext.SaveChanges(false);
        Player.Mail.UpdateAlert();
        UiEvents.Raise(UiEvent.MailChanged);
        return true;
    }

    /// <summary>
    /// Grants the rewards of a mail that the server has marked as received. The server itself credits premium currency.
    /// </summary>
    internal void GrantRewards()
    {
        _data.received = true;
        if (_data.rewards.Count == 0)
            return;
        _data.rolledRewards = Player.Currency.RollRandomScroll(_data.rewards);
        Player.Add(_data.rolledRewards);
    }
}
