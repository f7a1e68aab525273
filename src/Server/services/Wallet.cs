using Emberwatch.Server.Calls;
using Google.Protobuf;
using Qels.Common.Proto.Api;

namespace Emberwatch.Server.Services;

internal enum CurrencyKind { Stone, Ruby, Dia }

/// <summary>A player's three currencies, each with a paid and a free balance. Balances never become negative.</summary>
internal sealed class Wallet
{
    // Limit for the sum of paid and free balance, which the game stores in 32 bits.
    private const long MaxBalance = int.MaxValue;

    private readonly Call _call;
    // Balances, ordered like the columns of the table "wallets" and the response fields:
    // paid stone, free stone, paid ruby, free ruby, paid dia, free dia.
    private readonly long[] _previousBalances;
    private readonly long[] _balances;

    private Wallet(Call call, long[] balances)
    {
        _call = call;
        _previousBalances = balances;
        _balances = [.. balances];
    }

    public static Wallet Load(Call call) => new(call, call.Db.Query(
        "SELECT paid_stone, free_stone, paid_ruby, free_ruby, paid_dia, free_dia FROM wallets WHERE user = $1",
        static row => Enumerable.Range(0, row.FieldCount).Select(row.GetInt64).ToArray(), call.User).Single());

    /// <summary>
    /// Adds income to the free balance. Subtracts expenses from the free balance first, then from the paid balance.
    /// <para>If an expense exceeds both balances, they become 0. This isn't an error, because the server may have missed some
    /// income, and an error would log out the player.</para>
    /// </summary>
    public void Change(CurrencyKind currency, long amount)
    {
        var freeChange = ChangeBalance(currency, isPaid: false, amount);
        if (amount < 0)
            ChangeBalance(currency, isPaid: true, amount - freeChange);
    }

    /// <returns>The actual change of the balance, which may be smaller than <paramref name="amount"/>.</returns>
    public long ChangeBalance(CurrencyKind currency, bool isPaid, long amount)
    {
        var index = 2 * (int)currency + (isPaid ? 0 : 1);
        var other = _balances[index ^ 1];
        var previous = _balances[index];
        _balances[index] = amount < 0 ? Math.Max(previous + Math.Max(amount, -previous), 0) : previous + Math.Min(amount, Math.Max(MaxBalance - previous - other, 0));
        return _balances[index] - previous;
    }

    public void Save() => _call.Db.Execute(
        "UPDATE wallets SET paid_stone = $2, free_stone = $3, paid_ruby = $4, free_ruby = $5, paid_dia = $6, free_dia = $7 WHERE user = $1",
        _call.User, _balances[0], _balances[1], _balances[2], _balances[3], _balances[4], _balances[5]);

    /// <summary>
    /// Adds the change, the old value and the new value of each balance to a response. Writes them by field number, because all
    /// response types have these fields in the same order, but no common base class.
    /// </summary>
    /// <param name="firstField">Number of the first of these fields.</param>
    public T WriteChangesTo<T>(T reply, int firstField = 1, bool freeOnly = false) where T : IMessage
    {
        using var fields = new MemoryStream();
        using var output = new CodedOutputStream(fields, leaveOpen: true);
        for (var i = freeOnly ? 1 : 0; i < _balances.Length; i += freeOnly ? 2 : 1)
            foreach (var amount in new[] { _balances[i] - _previousBalances[i], _previousBalances[i], _balances[i] })
            {
                output.WriteTag(firstField++, WireFormat.WireType.Varint);
                output.WriteInt64(amount);
            }
        output.Flush();
        reply.MergeFrom(fields.ToArray());
        return reply;
    }

    public LoadMoneyResponse ToLoadMoneyResponse() => new()
    {
        PaidStoneAmount = _balances[0],
        FreeStoneAmount = _balances[1],
        PaidRubyAmount = _balances[2],
        FreeRubyAmount = _balances[3],
        PaidDiaAmount = _balances[4],
        FreeDiaAmount = _balances[5],
    };
}
