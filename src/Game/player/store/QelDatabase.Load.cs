using Qels.Common.Proto.Transaction;

namespace HVT;

public sealed partial class QelDatabase
{
    private const string Tag = "Save";

    // What was in the box before it is filled anew, by the gifts' ids.
    private readonly Dictionary<string, MailData> _earlierMails = [];

    /// <summary>Gifts that the server has handed over, but whose goods the game never got to grant.</summary>
    public List<MailData> UnpaidMails { get; } = [];

    public async Task<bool> LoadAll()
    {
        try
        {
            if (!await LoadDocuments())
                return Fail("Fail LoadCategory");
            if (!await LoadServerMoneyData((GameContentDbContext)DbContext))
                return Fail("Fail LoadServerMoney");
            return await LoadMailData((GameContentDbContext)DbContext) || Fail("");
        }
        catch (OperationCanceledException) when (_closed)
        {
            return false; // the game is on its way to the title already
        }
    }

    /// <summary>What is not read whole must never be written back.</summary>
    private bool Fail(string code)
    {
        GameManager.HandleCriticalError(code, quit: false).Forget();
        Close();
        return false;
    }

    private async Task<bool> LoadDocuments()
    {
        if (await Ask(server => server.Load(DbContext.Sources.Select(static source => source.PropertyName).Append(MoneyNote).Concat(Notes.Select(static note => note.Name)))) is not { } reply)
            return false;
        foreach (var stored in reply.LoadDataInfos)
            try
            {
                if (stored.Data.Length > 0)
                    Take(stored.MainCategory, stored.Data);
            }
            catch (Exception error)
            {
                Log.Error(Tag, $"The document {stored.MainCategory} can't be read: {error.Message}");
                return false;
            }
        return true;
    }

    private void Take(string name, string data)
    {
        if (name == MoneyNote)
            ReadMoneyNote(data);
        else if (Array.Find(Notes, note => note.Name == name) is { } note)
            note.Text = note.Stored = data;
        else if (name == nameof(GameContentDbContext.Mail))
            Remember(SaveJson.Read<List<MailData>>(data)); // the box itself is filled from the gifts
        else
            (DbContext.Sources.Find(source => source.PropertyName == name) ?? throw new ArgumentException("the game knows no such document")).MergeFrom(data);
    }

    /// <summary>Fills the mail box with the gifts that wait on the server. False without an answer.</summary>
    public async Task<bool> LoadMailData(GameContentDbContext db)
    {
        if (await Ask(static server => server.ListGifts()) is not { } reply)
            return false;
        Remember(db.Mail.Values);
        // Until it is known what came of those that are gone, the box stays as it is: it alone can tell of them later.
        if (!await FindUnpaidMails([.. reply.Gifts.Select(static gift => gift.GiftId)]))
            return false;
        var shown = db.Mail.Values.Where(static mail => !mail.received).ToDictionary(static mail => mail.id ?? "");
        db.Mail.Clear();
        var known = new HashSet<string>();
        foreach (var gift in reply.Gifts)
        {
            if (!known.Add(gift.GiftId))
                Log.Warning(Tag, $"The server lists the gift {gift.GiftId} twice.");
            // Somebody may have the mail open: claimed there, it is claimed in the box.
            else if ((shown.GetValueOrDefault(gift.GiftId) ?? ConvertGiftDataToMailDataOrNull(gift)) is { } mail)
            {
                if (mail.PK == 0 || db.Mail.ContainsKey(mail.PK))
                    mail.PK = (1L << 32) + db.Mail.Count; // no id has such a key
                db.Mail.Add(mail);
            }
        }
        return true;
    }

    public static MailData? ConvertGiftDataToMailDataOrNull(UserGift gift)
    {
        try
        {
            var mail = new MailData { id = gift.GiftId, message = gift.Message, hidden = gift.Item == UserGift.Hidden };
            if (!mail.hidden && StringItemConverter.TryConvert(gift.Item, out var items))
                mail.rewards.AddRange(items.Where(static item => item.key != CurrencyKey.Gem)); // which the server pays, from the fields below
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

    private void Remember(IEnumerable<MailData> mails)
    {
        foreach (var mail in mails)
            _earlierMails[mail.id ?? ""] = mail;
    }

    /// <summary>A gift that was waiting and is gone, yet counts as received, was never paid out here.</summary>
    private async Task<bool> FindUnpaidMails(HashSet<string> waiting)
    {
        var gone = _earlierMails.Values.Where(mail => !mail.received && mail.rewards.Count > 0 && !waiting.Contains(mail.id!)).ToList();
        if (gone.Count > 0)
        {
            if (await Ask(static server => server.ListReceivedGifts()) is not { } history)
                return false;
            var received = history.Gifts.Select(static gift => gift.GiftId).ToHashSet();
            UnpaidMails.AddRange(gone.FindAll(mail => received.Contains(mail.id!)));
        }
        _earlierMails.Clear();
        return true;
    }
}
