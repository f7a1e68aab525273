namespace HVT;

/// <summary>The player's mail box: gifts that wait on the server, goods of store purchases among them.</summary>
public sealed class PlayerMail
{
    public List<MailCache> MailCaches { get; } = [];

    public void Init()
    {
        UpdateCaches();
        UpdateAlert();
    }

    /// <summary>Leaves out what is hidden or too old. A letter that still waits stays what it was: it may be open, or about to be claimed.</summary>
    public void UpdateCaches()
    {
        var known = MailCaches.ToArray();
        MailCaches.Clear();
        var shown = Player.DbContext.Mail.Values.Where(static mail => !mail.hidden).Select(mail => Array.Find(known, it => it.Shows(mail)) ?? new MailCache(mail));
        MailCaches.AddRange(shown.Where(static mail => !mail.HasExpired));
    }

    public void UpdateAlert() =>
        AlertManager.SetAlert(eAlertType.Mail, MailCaches.Exists(static mail => mail.HasReward() ? !mail.Received : !mail.WasRead()));

    public async Task LoadMail()
    {
        var save = Player.DbContext; // another login may have come when its turn does
        var loaded = await save.TakeTurn(() => save.Database.LoadMailData(save));
        UpdateCaches();
        UpdateAlert();
        GrantUnpaid();
        UiEvents.Raise(UiEvent.MailChanged);
        if (!loaded)
            Player.HandleError(EPlayerError._Unknown);
    }

    /// <summary>Makes up for gifts that were received, and things that were bought, while the game ended. Who loads also saves.</summary>
    public void GrantUnpaid()
    {
        foreach (var mail in Player.DbContext.Mail.Values)
            Player.Shop.Own(mail.message ?? "");
        var unpaid = Player.DbContext.Database.UnpaidMails;
        foreach (var mail in unpaid)
            new MailCache(mail).Grant();
        unpaid.Clear();
    }
}
