namespace HVT;

/// <summary>The player's inbox: unclaimed gifts from the server, including the items of in-app purchases.</summary>
public sealed class PlayerMail
{
    public List<MailCache> MailCaches { get; } = [];

    public void Init()
    {
        UpdateCaches();
        UpdateAlert();
    }

    /// <summary>
    /// Updates the list of mails. Skips hidden and expired mails. Reuses existing <see cref="MailCache"/> objects, because a
    /// screen may show them.
    /// </summary>
    public void UpdateCaches()
    {
        var existingCaches = MailCaches.ToArray();
        MailCaches.Clear();
        var visibleMails = Player.DbContext.Mail.Values.Where(static mail => !mail.hidden).Select(mail => Array.Find(existingCaches, it => it.IsCacheOf(mail)) ?? new MailCache(mail));
        MailCaches.AddRange(visibleMails.Where(static mail => !mail.HasExpired));
    }

    public void UpdateAlert() =>
        AlertManager.SetAlert(eAlertType.Mail, MailCaches.Exists(static mail => mail.HasReward() ? !mail.Received : !mail.WasRead()));

    public async Task LoadMail()
    {
        // Copied to a local variable, because another login may replace Player.DbContext before the queued lambda runs.
        var save = Player.DbContext;
        var isLoaded = await save.RunExclusive(() => save.Database.LoadMailData(save));
        UpdateCaches();
        UpdateAlert();
        GrantMissedRewards();
        UiEvents.Raise(UiEvent.MailChanged);
        if (!isLoaded)
            Player.HandleError(EPlayerError._Unknown);
    }

    /// <summary>
    /// Makes up for what was missed because the game was closed: grants the rewards of claimed mails, and marks purchased
    /// products as bought. The next save includes these changes.
    /// </summary>
    public void GrantMissedRewards()
    {
        foreach (var mail in Player.DbContext.Mail.Values)
            Player.Shop.MarkAsBought(mail.message ?? "");
        var ungrantedMails = Player.DbContext.Database.UngrantedMails;
        foreach (var mail in ungrantedMails)
            new MailCache(mail).GrantRewards();
        ungrantedMails.Clear();
    }
}
