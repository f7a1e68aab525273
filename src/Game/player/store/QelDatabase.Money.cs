using Qels.Common.Proto.Api;

namespace HVT;

// The server manages the premium currency, but the device spends it immediately and sends the difference later: it first saves
// the documents together with a note, "old amount>new amount", and then sends the change. If the game is closed in between,
// the next start compares the note with the server's amount:
//
// | note     | server's amount | meaning                           | the player has                        |
// | none, "" | any             | no change was pending             | the server's amount                   |
// | 300>270  | 300             | the server didn't get the change  | 270; the next save sends the change   |
// | 300>270  | anything else   | the server got the change         | the server's amount                   |
//
// A gift with gems changes the server's amount, so it must not be claimed while there is a note.
public sealed partial class QelDatabase
{
    /// <summary>Document name of the note about a pending change of the premium currency.</summary>
    private const string MoneyChangeNoteName = "Money_change";

    private bool _hasMoneyChangeNote; // whether the server may still have a note about a pending change

    /// <summary>
    /// A change of the premium currency that was sent without getting a response. Nothing is saved until it is clear whether
    /// the server applied the change.
    /// </summary>
    private long _unacknowledgedMoneyChange;
    private bool _isServerMoneyUnknown;
    private (long From, long To)? _interruptedMoneyChange; // pending change found in the note at startup; null once it is handled

    /// <summary>Sets the premium currency to the server's amount. Returns false if the server doesn't respond.</summary>
    public async Task<bool> LoadServerMoneyData(GameContentDbContext db)
    {
        if (await LoadServerMoney() is not { } amount)
            return false;
        SetGems(db, amount);
        if (_interruptedMoneyChange is { } change && change.From != amount)
            _interruptedMoneyChange = null; // the server has already applied the change
        return true;
    }

    /// <summary>
    /// Applies a pending change of the premium currency that the server didn't get before the game was closed. The next save
    /// sends the change.
    /// </summary>
    public void ResumeMoneyChange()
    {
        if (_interruptedMoneyChange is { } change)
            SetGems((GameContentDbContext)DbContext, change.To);
        _interruptedMoneyChange = null;
    }

    /// <summary>Sets the server's last known amount of gems. The next save only sends the difference to this amount.</summary>
    public void OverWriteGemSnapshop(long gemAmount) => Detector.ServerMoneySnapShot = gemAmount;

    /// <summary>
    /// Claims a gift on the server, which also credits its premium currency. Saves all pending changes first, so that any
    /// difference in the server's amount comes from the gift.
    /// </summary>
    /// <returns>Whether the gift was received.</returns>
    public Task<bool> ReceiveGift(MailData mail) => DbContext.RunExclusive(async () =>
    {
        var save = (GameContentDbContext)DbContext;
        // If the server missed a change of the premium currency, save the currencies again: this also resends the change.
        save.Currency.IsDirty |= save.ServerMoney != Detector.ServerMoneySnapShot;
        await save.SaveWithoutQueuing(false);
        if (save.Mail.IsDirty)
            return false; // the inbox wasn't saved: don't claim the gift yet, because a crash would then lose its rewards
        if (mail.serverMoney is null)
            return await CallServer(server => server.ReceiveGift(mail.id!)) is not null;
        if (!await TryClearMoneyChangeNote())
            return false;
        var received = await CallServer(server => server.ReceiveGift(mail.id!)) is not null;
        await RefreshServerMoney(); // even without a response: the server may have credited the gift
        return received;
    });

    /// <summary>
    /// Clears the note about a change of the premium currency on the server. Returns false if a change is still pending.
    /// </summary>
    private async Task<bool> TryClearMoneyChangeNote()
    {
        if (_isServerMoneyUnknown || DbContext.ServerMoney != Detector.ServerMoneySnapShot)
            return false;
        if (_hasMoneyChangeNote && await SaveRequest([CreateDocument(MoneyChangeNoteName, "")]))
            _hasMoneyChangeNote = false;
        return !_hasMoneyChangeNote;
    }

    private async Task<long?> LoadServerMoney() =>
        await CallServer(static server => server.LoadMoney()) is { } money ? money.PaidDiaAmount + money.FreeDiaAmount : null;

    private static void SetGems(GameContentDbContext db, long amount)
    {
        if (db.Currency.TryGetValue(CurrencyKey.Gem, out var gems))
            gems.amount = amount;
        else
            db.Currency.Add(new CurrencyData(CurrencyKey.Gem, amount));
    }

    private void AddMoneyChangeNote(List<SaveRequestData> documents, long gems)
    {
        var serverAmount = Detector.ServerMoneySnapShot;
        if (serverAmount != gems)
            documents.Add(CreateDocument(MoneyChangeNoteName, $"{serverAmount}>{gems}"));
        else if (_hasMoneyChangeNote)
            documents.Add(CreateDocument(MoneyChangeNoteName, ""));
        _hasMoneyChangeNote |= serverAmount != gems;
    }

    private void ParseMoneyChangeNote(string text)
    {
        if (text.Split('>') is [var from, var to] && long.TryParse(from, out var before) && long.TryParse(to, out var after))
            _interruptedMoneyChange = (before, after);
        _hasMoneyChangeNote = true;
    }

    /// <param name="gems">The amount in the saved documents.</param>
    private async Task SendMoneyChange(long gems)
    {
        var change = gems - Detector.ServerMoneySnapShot;
        if (change == 0)
            return;
        if (await CallServer(server => server.ChangeMoney(change)) is not null)
        {
            OverWriteGemSnapshop(gems);
            return;
        }
        _unacknowledgedMoneyChange = change;
        await RefreshServerMoney();
    }

    /// <summary>
    /// Requests the server's amount of premium currency if the last request failed. Returns whether the amount is known now.
    /// </summary>
    internal async Task<bool> EnsureServerMoneyKnown()
    {
        if (_isServerMoneyUnknown)
            await RefreshServerMoney();
        return !_isServerMoneyUnknown;
    }

    /// <summary>
    /// Requests the server's amount of premium currency and applies any difference, for example from a gift, to the player's
    /// amount. Ignores a difference that comes from a change whose response was lost.
    /// </summary>
    private async Task RefreshServerMoney()
    {
        var response = await LoadServerMoney();
        _isServerMoneyUnknown = response is null;
        if (response is not { } amount)
            return;
        if (_unacknowledgedMoneyChange == 0 && amount != Detector.ServerMoneySnapShot)
            SetGems((GameContentDbContext)DbContext, DbContext.ServerMoney + amount - Detector.ServerMoneySnapShot);
        OverWriteGemSnapshop(amount);
        _unacknowledgedMoneyChange = 0;
    }
}
