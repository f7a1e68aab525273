using Emberwatch.Server.Calls;
using Google.Protobuf;
using Qels.Common.Proto.Api;

namespace Emberwatch.Server.Services;

internal enum Money { Stone, Ruby, Dia }

/// <summary>A player's three currencies, each with a paid and a free balance. Balances never become negative.</summary>
internal sealed class Wallet
{
    // Limit for the sum of paid and free balance, which the game stores in 32 bits.
    private const long Most = int.MaxValue;

    private readonly Call _call;
    // Balances in the order of the table and the responses: paid stone, free stone, paid ruby, free ruby, paid dia, free dia.
    private readonly long[] _before;
    private readonly long[] _now;

    private Wallet(Call call, long[] balances)
    {
        _call = call;
        _before = balances;
        _now = [.. balances];
    }

    public static Wallet Of(Call call) => new(call, call.Db.Query(
        "SELECT paid_stone, free_stone, paid_ruby, free_ruby, paid_dia, free_dia FROM wallets WHERE user = $1",
        static row => Enumerable.Range(0, row.FieldCount).Select(row.GetInt64).ToArray(), call.User).Single());

    /// <summary>
    /// Adds income to the free balance. Subtracts expenses from the free balance first, then from the paid one. If both are too
    /// low, because the server missed some income, they become 0: an error would log out the player.
    /// </summary>
    public void Change(Money money, long amount)
    {
        var moved = Move(money, paid: false, amount);
        if (amount < 0)
            Move(money, paid: true, amount - moved);
    }

    /// <returns>The actual change of the balance, which may be smaller than <paramref name="amount"/>.</returns>
    public long Move(Money money, bool paid, long amount)
    {
        var at = 2 * (int)money + (paid ? 0 : 1);
        var other = _now[at ^ 1];
        var old = _now[at];
        _now[at] = amount < 0 ? Math.Max(old + Math.Max(amount, -old), 0) : old + Math.Min(amount, Math.Max(Most - old - other, 0));
        return _now[at] - old;
    }

    public void Store() => _call.Db.Execute(
        "UPDATE wallets SET paid_stone = $2, free_stone = $3, paid_ruby = $4, free_ruby = $5, paid_dia = $6, free_dia = $7 WHERE user = $1",
        _call.User, _now[0], _now[1], _now[2], _now[3], _now[4], _now[5]);

    /// <summary>
    /// Adds the change, the old and the new value of each balance to a response. All responses have these fields in the same
    /// order, so they are written by field number.
    /// </summary>
    /// <param name="firstField">Number of the first of these fields.</param>
    public T Report<T>(T reply, int firstField = 1, bool freeOnly = false) where T : IMessage
    {
        using var fields = new MemoryStream();
        using var output = new CodedOutputStream(fields, leaveOpen: true);
        for (var i = freeOnly ? 1 : 0; i < _now.Length; i += freeOnly ? 2 : 1)
            foreach (var amount in new[] { _now[i] - _before[i], _before[i], _now[i] })
            {
                output.WriteTag(firstField++, WireFormat.WireType.Varint);
                output.WriteInt64(amount);
            }
        output.Flush();
        reply.MergeFrom(fields.ToArray());
        return reply;
    }

    public LoadMoneyResponse Balances() => new()
    {
        PaidStoneAmount = _now[0],
        FreeStoneAmount = _now[1],
        PaidRubyAmount = _now[2],
        FreeRubyAmount = _now[3],
        PaidDiaAmount = _now[4],
        FreeDiaAmount = _now[5],
    };
}
