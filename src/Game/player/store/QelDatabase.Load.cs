using Qels.Common.Proto.Transaction;

namespace HVT;

public sealed partial class QelDatabase
{
    private const string Tag = "Save";

    // The mails of the old inbox by gift id. If the server no longer lists one of them, its rewards may not have been granted.
    private readonly Dictionary<string, MailData> _previousMails = [];

    /// <summary>
    /// Mails that the server has marked as received, but whose rewards were not granted because the game was closed in between.
    /// </summary>
    public List<MailData> UngrantedMails { get; } = [];

    public async Task<bool> LoadAll()
    {
        try
        {
            if (!await LoadDocuments())
                return FailLoading("Fail LoadCategory");
            if (!await LoadServerMoneyData((GameContentDbContext)DbContext))
                return FailLoading("Fail LoadServerMoney");
            return await LoadMailData((GameContentDbContext)DbContext) || FailLoading("");
        }
        catch (OperationCanceledException) when (_isClosed)
        {
            return false; // the game is already returning to the title
        }
    }

    /// <summary>Reports a failed load and closes the save, because incomplete data must not be written back.</summary>
    private bool FailLoading(string code)
    {
        GameManager.HandleCriticalError(code, quit: false).Forget();
        Close();
        return false;
    }

    private async Task<bool> LoadDocuments()
    {
        if (await CallServer(server => server.Load(DbContext.Sources.Select(static source => source.PropertyName).Append(UnfinishedMoneyChangeRecordName).Concat(TextDocuments.Select(static it => it.Name)))) is not { } reply)
            return false;
        foreach (var document in reply.LoadDataInfos)
            try
            {
                if (document.Data.Length > 0)
                    ApplyDocument(document.MainCategory, document.Data);
            }
            catch (Exception error)
            {
                Log.Error(Tag, $"The document {document.MainCategory} can't be read: {error.Message}");
                return false;
            }
        return true;
    }

    private void ApplyDocument(string name, string data)
    {
        if (name == UnfinishedMoneyChangeRecordName)
            ParseMoneyChangeRecord(data);
        else if (Array.Find(TextDocuments, it => it.Name == name) is { } textDocument)
            textDocument.Text = textDocument.SavedText = data;
        else if (name == nameof(GameContentDbContext.Mail))
            KeepPreviousMails(SaveJson.Read<List<MailData>>(data)); // only to find missed rewards
        else
            (DbContext.Sources.Find(source => source.PropertyName == name) ?? throw new ArgumentException("unknown document")).MergeFrom(data);
    }

    /// <summary>Rebuilds the inbox from the unclaimed gifts on the server. Returns false if the server doesn't respond.</summary>
    public async Task<bool> LoadMailData(GameContentDbContext db)
    {
        if (await CallServer(static server => server.ListGifts()) is not { } reply)
            return false;
        KeepPreviousMails(db.Mail.Values);
        // If this fails, keep the old inbox: the next attempt compares it with the server's gifts again.
        if (!await TryFindUngrantedMails([.. reply.Gifts.Select(static gift => gift.GiftId)]))
            return false;
        var existingMails = db.Mail.Values.Where(static mail => !mail.received).ToDictionary(static mail => mail.id ?? "");
        db.Mail.Clear();
        var seenIds = new HashSet<string>();
        foreach (var gift in reply.Gifts)
        {
            if (!seenIds.Add(gift.GiftId))
                Log.Warning(Tag, $"The server lists the gift {gift.GiftId} twice.");
            // Keep the existing mail objects, because an open screen may show them.
            else if ((existingMails.GetValueOrDefault(gift.GiftId) ?? ConvertGiftDataToMailDataOrNull(gift)) is { } mail)
            {
                if (mail.PK == 0 || db.Mail.ContainsKey(mail.PK))
                    mail.PK = (1L << 32) + db.Mail.Count; // outside the int range of the id hashes
                db.Mail.Add(mail);
            }
        }
        return true;
    }

    public static MailData? ConvertGiftDataToMailDataOrNull(UserGift gift)
    {
        try
        {
            var mail = new MailData { id = gift.GiftId, message = gift.Message, hidden = gift.Item == UserGift.HiddenItem };
            if (!mail.hidden && StringItemConverter.TryConvert(gift.Item, out var items))
                mail.rewards.AddRange(items.Where(static item => item.key != CurrencyKey.Gem)); // without gems: the server credits them itself
            if (gift.FreeDiaAmount + gift.PaidDiaAmount is >= 1 and var gems)
                mail.serverMoney = new ItemData(CurrencyKey.Gem, gems);
            if (gift.LimitTime > 0)
                mail.limitTime = gift.LimitTime.ToDateTime();
            return mail;
        }
        catch (ArgumentOutOfRangeException error)
        {
            Log.Warning(Tag, $"The gift {gift.GiftId} can't be read: {error.Message}");
            return null;
        }
    }

    private void KeepPreviousMails(IEnumerable<MailData> mails)
    {
        foreach (var mail in mails)
            _previousMails[mail.id ?? ""] = mail;
    }

    /// <summary>
    /// Finds mails that the server has marked as received, but whose rewards were not granted because the game was closed in
    /// between. Returns false if the server doesn't respond.
    /// </summary>
    private async Task<bool> TryFindUngrantedMails(HashSet<string> unclaimedIds)
    {
        var missingMails = _previousMails.Values.Where(mail => !mail.received && mail.rewards.Count > 0 && !unclaimedIds.Contains(mail.id!)).ToList();
        if (missingMails.Count > 0)
        {
            if (await CallServer(static server => server.ListReceivedGifts()) is not { } history)
                return false;
            var received = history.Gifts.Select(static gift => gift.GiftId).ToHashSet();
            UngrantedMails.AddRange(missingMails.FindAll(mail => received.Contains(mail.id!)));
        }
        _previousMails.Clear();
        return true;
    }
}
