using Emberwatch.Server.Calls;
using Google.Protobuf;
using Qels.Common.Proto.Api;

namespace Emberwatch.Server.Services;

internal enum Money { Stone, Ruby, Dia }

/// <summary>A player's three currencies, each a paid and a free balance that never fall below nothing.</summary>
internal sealed class Wallet
{
    // The game adds paid and free together in 32 bits.
    private const long Most = int.MaxValue;

    private readonly Call _call;
    // Paid and free by turns: stone, ruby, dia, as in the table and in the replies.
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
    /// What is earned is free; what is spent is free first, then paid. The device may have spent more than the server
    /// knows of after a lost call: then all there is goes, for an error would throw the player out.
    /// </summary>
    public void Change(Money money, long amount)
    {
        var moved = Move(money, paid: false, amount);
        if (amount < 0)
            Move(money, paid: true, amount - moved);
    }

    /// <returns>How much really moved.</returns>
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
    /// Tells what moved, and each balance before and after. Every reply that does so has these fields in one row, from
    /// <paramref name="firstField"/> on, so they are written by number.
    /// </summary>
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
