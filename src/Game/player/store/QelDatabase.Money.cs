using System.Globalization;
using Qels.Common.Proto.Api;

namespace HVT;

// The premium currency is the server's, but the device pays with it at once and tells the difference later: the documents
// go out first, a note among them, then the change. Wherever the game ends, the next start finds one of these:
//
// | the note | the server holds | so                               | the player has                  |
// | none, "" | anything         | it has heard of all              | what the server holds           |
// | 300>270  | 300              | only the documents have arrived  | 270, told with the next save    |
// | 300>270  | anything else    | it has heard of this change too  | what the server holds           |
//
// A gift with gems changes what the server holds, so none is received while a note may stand.
public sealed partial class QelDatabase
{
    /// <summary>Stored with the documents whose goods were paid or earned with premium currency.</summary>
    private const string MoneyNote = "Money_change";

    private bool _noteStands; // or may stand, for all that the server has told

    /// <summary>A change that the server never answered. Until it is known what came of it, nothing is saved.</summary>
    private long _unanswered;
    private bool _moneyUnknown;
    private (long From, long To)? _interrupted; // the note that this start has found

    /// <summary>Sets the premium currency to what the server holds. False without an answer.</summary>
    public async Task<bool> LoadServerMoneyData(GameContentDbContext db)
    {
        if (await LoadServerMoney() is not { } amount)
            return false;
        SetGems(db, amount);
        if (_interrupted is { } change && change.From != amount)
            _interrupted = null; // the server has heard of it
        return true;
    }

    /// <summary>Takes up a change that the server never heard of. It goes out with the next save.</summary>
    public void ResumeMoneyChange()
    {
        if (_interrupted is { } change)
            SetGems((GameContentDbContext)DbContext, change.To);
        _interrupted = null;
    }

    /// <summary>Tells the store what the server holds, so that no difference to it is sent.</summary>
    public void OverWriteGemSnapshop(long gemAmount) => Detector.ServerMoneySnapShot = gemAmount;

    /// <summary>
    /// Receives a gift, for whose premium currency the server itself sees. All that is the player's own is stored before,
    /// so that whatever the server then has more came with the gift.
    /// </summary>
    /// <returns>Whether the player has it now.</returns>
    public Task<bool> ReceiveGift(MailData mail) => DbContext.TakeTurn(async () =>
    {
        var save = (GameContentDbContext)DbContext;
        save.Currency.IsDirty |= save.ServerMoney != Detector.ServerMoneySnapShot; // a change that the server has missed goes out again
        await save.SaveInTurn(false);
        if (save.Mail.IsDirty)
            return false; // should the game end now, only the stored mail can tell what is still to be paid
        if (mail.serverMoney is null)
            return await Ask(server => server.ReceiveGift(mail.id!)) is not null;
        if (!await IsSettled())
            return false;
        var received = await Ask(server => server.ReceiveGift(mail.id!)) is not null;
        await AskForMoney(); // without an answer too: the gift may have arrived all the same
        return received;
    });

    private async Task<bool> IsSettled()
    {
        if (_moneyUnknown || DbContext.ServerMoney != Detector.ServerMoneySnapShot)
            return false;
        if (_noteStands && await SaveRequest([Document(MoneyNote, "")]))
            _noteStands = false;
        return !_noteStands;
    }

    private async Task<long?> LoadServerMoney() =>
        await Ask(static server => server.LoadMoney()) is { } money ? money.PaidDiaAmount + money.FreeDiaAmount : null;

    private static void SetGems(GameContentDbContext db, long amount)
    {
        if (db.Currency.TryGetValue(CurrencyKey.Gem, out var gems))
            gems.amount = amount;
        else
            db.Currency.Add(new CurrencyData(CurrencyKey.Gem, amount));
    }

    private void NoteMoneyChange(List<SaveRequestData> documents, long gems)
    {
        var known = Detector.ServerMoneySnapShot;
        if (known != gems)
            documents.Add(Document(MoneyNote, string.Create(CultureInfo.InvariantCulture, $"{known}>{gems}")));
        else if (_noteStands)
            documents.Add(Document(MoneyNote, ""));
        _noteStands |= known != gems;
    }

    private void ReadMoneyNote(string text)
    {
        if (text.Split('>') is [var from, var to] && long.TryParse(from, CultureInfo.InvariantCulture, out var before) && long.TryParse(to, CultureInfo.InvariantCulture, out var after))
            _interrupted = (before, after);
        _noteStands = true;
    }

    /// <param name="gems">The amount that the stored documents speak of.</param>
    private async Task SendMoneyChange(long gems)
    {
        var change = gems - Detector.ServerMoneySnapShot;
        if (change == 0)
            return;
        if (await Ask(server => server.ChangeMoney(change)) is not null)
        {
            OverWriteGemSnapshop(gems);
            return;
        }
        _unanswered = change;
        await AskForMoney();
    }

    /// <summary>Asks again when the server has not told what it holds after something may have changed it.</summary>
    internal async Task<bool> KnowsMoney()
    {
        if (_moneyUnknown)
            await AskForMoney();
        return !_moneyUnknown;
    }

    /// <summary>Finds out what the server holds. More than was known is the player's, if it is not a change of their own.</summary>
    private async Task AskForMoney()
    {
        var answer = await LoadServerMoney();
        _moneyUnknown = answer is null;
        if (answer is not { } amount)
            return;
        if (_unanswered == 0 && amount != Detector.ServerMoneySnapShot)
            SetGems((GameContentDbContext)DbContext, DbContext.ServerMoney + amount - Detector.ServerMoneySnapShot);
        OverWriteGemSnapshop(amount);
        _unanswered = 0;
    }
}
