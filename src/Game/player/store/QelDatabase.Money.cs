using Qels.Common.Proto.Api;

namespace HVT;

// The server manages the premium currency (gems), but the game spends gems immediately and sends the change to the server with
// the next save. This save first stores the documents, with a record of the change that the server hasn't applied yet ("old
// amount>new amount"), and then sends the change. If the game is closed in between, the next start compares the record with
// the server's amount:
//
// | record   | server's amount | meaning                              | the player has                        |
// | none, "" | any             | no change was unfinished             | the server's amount                   |
// | 300>270  | 300             | the server didn't receive the change | 270; the next save sends the change   |
// | 300>270  | anything else   | the server received the change       | the server's amount                   |
//
// A gift with gems changes the server's amount, so it must not be claimed while there is such a record.
public sealed partial class QelDatabase
{
    /// <summary>Name under which the server stores the record of an unfinished change of the premium currency.</summary>
    private const string UnfinishedMoneyChangeRecordName = "Money_change";

    private bool _hasMoneyChangeRecord; // whether the server may still store the record of an unfinished currency change

    /// <summary>
    /// A change of the premium currency that was sent without getting a response. Nothing is saved until it is clear whether
    /// the server applied the change.
    /// </summary>
    private long _unacknowledgedMoneyChange;
    private bool _isServerMoneyUnknown;
    private (long From, long To)? _interruptedMoneyChange; // unfinished currency change found in the save; null once handled

    /// <summary>Sets the premium currency to the server's amount. Returns false if the server doesn't respond.</summary>
    public async Task<bool> LoadServerMoneyData(GameContentDbContext db)
    {
        if (await LoadServerMoney() is not { } amount)
            return false;
        SetGems(db, amount);
        if (_interruptedMoneyChange is { } change && change.From != amount)
            _interruptedMoneyChange = null; // the server had received the change before the game was closed
        return true;
    }

    /// <summary>
    /// Restores a change of the premium currency that the server didn't receive because the game was closed. The next save
    /// sends the change.
    /// </summary>
    public void ResumeMoneyChange()
    {
        if (_interruptedMoneyChange is { } change)
            SetGems((GameContentDbContext)DbContext, change.To);
        _interruptedMoneyChange = null;
    }

    /// <summary>
    /// Sets the amount of gems that the server is known to have. The next save sends the difference to the player's amount.
    /// </summary>
    public void OverWriteGemSnapshop(long gemAmount) => ChangeDetector.ServerMoneySnapShot = gemAmount;

    /// <summary>
    /// Claims a gift on the server, which also credits its premium currency. Saves all pending changes first, so that any
    /// difference in the server's amount comes from the gift.
    /// </summary>
    /// <returns>Whether the gift was received.</returns>
    public Task<bool> ReceiveGift(MailData mail) => DbContext.RunExclusive(async () =>
    {
        var save = (GameContentDbContext)DbContext;
        // If the server didn't receive the last currency change, mark the currencies as changed: saving them sends it again.
        save.Currency.IsDirty |= save.ServerMoney != ChangeDetector.ServerMoneySnapShot;
        await save.SaveWithoutQueuing(false);
        if (save.Mail.IsDirty)
            return false; // the inbox wasn't saved: don't claim the gift yet, because a crash would then lose its rewards
        if (mail.serverMoney is null)
            return await CallServer(server => server.ReceiveGift(mail.id!)) is not null;
        if (!await TryClearMoneyChangeRecord())
            return false;
        var received = await CallServer(server => server.ReceiveGift(mail.id!)) is not null;
        await RefreshServerMoney(); // even without a response: the server may have credited the gift
        return received;
    });

    /// <summary>
    /// Deletes the record of an unfinished currency change on the server. Returns false if the change is still unfinished, or
    /// if the record can't be deleted.
    /// </summary>
    private async Task<bool> TryClearMoneyChangeRecord()
    {
        if (_isServerMoneyUnknown || DbContext.ServerMoney != ChangeDetector.ServerMoneySnapShot)
            return false;
        if (_hasMoneyChangeRecord && await SaveRequest([CreateDocument(UnfinishedMoneyChangeRecordName, "")]))
            _hasMoneyChangeRecord = false;
        return !_hasMoneyChangeRecord;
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

    private void AddMoneyChangeRecord(List<SaveRequestData> documents, long gems)
    {
        var serverAmount = ChangeDetector.ServerMoneySnapShot;
        if (serverAmount != gems)
            documents.Add(CreateDocument(UnfinishedMoneyChangeRecordName, $"{serverAmount}>{gems}"));
        else if (_hasMoneyChangeRecord)
            documents.Add(CreateDocument(UnfinishedMoneyChangeRecordName, ""));
        _hasMoneyChangeRecord |= serverAmount != gems;
    }

    private void ParseMoneyChangeRecord(string text)
    {
        if (text.Split('>') is [var from, var to] && long.TryParse(from, out var before) && long.TryParse(to, out var after))
            _interruptedMoneyChange = (before, after);
        _hasMoneyChangeRecord = true;
    }

    /// <param name="gems">The amount in the saved documents.</param>
    private async Task SendMoneyChange(long gems)
    {
        var change = gems - ChangeDetector.ServerMoneySnapShot;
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
    /// Requests the server's amount of premium currency again if the last request failed. Returns false if this fails, too.
    /// </summary>
    internal async Task<bool> EnsureServerMoneyKnown()
    {
        if (_isServerMoneyUnknown)
            await RefreshServerMoney();
        return !_isServerMoneyUnknown;
    }

    /// <summary>
    /// Requests the server's amount of premium currency. If the server has changed the amount, for example for a gift, changes
    /// the player's amount by the same difference.
    /// </summary>
    private async Task RefreshServerMoney()
    {
        var response = await LoadServerMoney();
        _isServerMoneyUnknown = response is null;
        if (response is not { } amount)
            return;
        // After a change without a response, any difference comes from that change, which the player's amount already includes.
        if (_unacknowledgedMoneyChange == 0 && amount != ChangeDetector.ServerMoneySnapShot)
            SetGems((GameContentDbContext)DbContext, DbContext.ServerMoney + amount - ChangeDetector.ServerMoneySnapShot);
        OverWriteGemSnapshop(amount);
        _unacknowledgedMoneyChange = 0;
    }
}
