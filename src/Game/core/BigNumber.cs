namespace Bramwick.Core;

/// <summary>
/// An unsigned number beyond 64 bits: a mantissa below 1,000,000 and an exponent to base 1000. Keeps up to six digits
/// and truncates the rest. Equal numbers can have different mantissas, and therefore different hash codes. Currently
/// unused.
/// </summary>
public partial struct BigNumber
{
    private const ulong _unit = 1000;
    private const ulong _unitSq = 1000000;
    private const int _unitDigit = 3;

    public static readonly BigNumber Zero = default;
    public static readonly BigNumber One = new(1);
    public static readonly BigNumber IntMax = new(int.MaxValue);
    public static readonly BigNumber LongMax = new(long.MaxValue);

    private ulong _value;
    private ulong _digit;

    public BigNumber(int value) : this((long)value) { }

    public BigNumber(long value)
    {
        _value = (ulong)value;
        Calc();
    }

    /// <summary>Creates the number value x 10^digit.</summary>
    public BigNumber(long value, long digit)
    {
        _digit = (ulong)(digit / _unitDigit);
        _value = (ulong)(value * Math.Pow(10, digit % _unitDigit));
        Calc();
    }

    public long Value
    {
        readonly get => (long)_value;
        set
        {
            _value = (ulong)value;
            Calc();
        }
    }

    /// <summary>Exponent to base 1000. Setting it doesn't change the mantissa.</summary>
    public long Digit
    {
        readonly get => (long)_digit;
        set => _digit = (ulong)value;
    }

    /// <summary>Number of decimal digits minus 1: 4 for 12,000.</summary>
    public readonly long RealDigit => _unitDigit * (long)_digit + (long)Math.Log10(_value);

    public void Calc()
    {
        if (_value == 0)
            _digit = 0;
        while (_value >= _unitSq)
        {
            _digit++;
            _value /= _unit;
        }
    }

    public static int ToInt(BigNumber v) => v >= IntMax ? int.MaxValue : (int)v.ToUInt64();

    public static long ToLong(BigNumber v) => v >= LongMax ? long.MaxValue : (long)v.ToUInt64();

    public static BigNumber Max(BigNumber lhs, BigNumber rhs) => lhs > rhs ? lhs : rhs;

    public static BigNumber Min(BigNumber lhs, BigNumber rhs) => lhs < rhs ? lhs : rhs;

    /// <summary>Returns cur / max. If one number is negligibly small, returns 0 (cur is smaller) or 1 (max is smaller).</summary>
    public static float Ratio(BigNumber cur, BigNumber max)
    {
        DigitBlance(ref cur, ref max);
        if (cur._digit != max._digit)
            return cur._digit > max._digit ? 1f : 0f;
        return (float)cur._value / max._value;
    }

    public static BigNumber operator +(BigNumber lhs, BigNumber rhs)
    {
        DigitBlance(ref lhs, ref rhs);
        if (lhs._digit != rhs._digit)
            return lhs._digit > rhs._digit ? lhs : rhs;
        lhs.Value += rhs.Value;
        return lhs;
    }

    public static BigNumber operator -(BigNumber lhs, BigNumber rhs)
    {
        DigitBlance(ref lhs, ref rhs);
        if (lhs._digit != rhs._digit)
            return lhs._digit > rhs._digit ? lhs : Zero;
        if (lhs._value < rhs._value)
            return Zero;
        lhs.Value -= rhs.Value;
        return lhs;
    }

    public static BigNumber operator *(BigNumber lhs, BigNumber rhs)
    {
        lhs._digit += rhs._digit;
        return lhs * rhs._value;
    }

    public static BigNumber operator *(BigNumber lhs, int rhs) => lhs * (ulong)rhs;

    public static BigNumber operator *(BigNumber lhs, ulong rhs)
    {
        lhs._value *= rhs;
        lhs.Calc();
        return lhs;
    }

    public static BigNumber operator *(BigNumber lhs, float rhs) => lhs.WithMantissa(lhs._value * rhs);

    public static BigNumber operator /(BigNumber lhs, int rhs) => lhs / (float)rhs;

    public static BigNumber operator /(BigNumber lhs, float rhs) => lhs.WithMantissa(lhs._value / rhs);

    public static bool operator <(BigNumber lhs, BigNumber rhs)
    {
        DigitBlance(ref lhs, ref rhs);
        return lhs._digit != rhs._digit ? lhs._digit < rhs._digit : lhs._value < rhs._value;
    }

    public static bool operator >(BigNumber lhs, BigNumber rhs) => rhs < lhs;

    public static bool operator ==(BigNumber lhs, BigNumber rhs)
    {
        DigitBlance(ref lhs, ref rhs);
        return lhs._digit == rhs._digit && lhs._value == rhs._value;
    }

    public static bool operator !=(BigNumber lhs, BigNumber rhs) => !(lhs == rhs);

    public static bool operator <=(BigNumber lhs, BigNumber rhs) => lhs < rhs || lhs == rhs;

    public static bool operator >=(BigNumber lhs, BigNumber rhs) => lhs > rhs || lhs == rhs;

    public override readonly bool Equals(object? obj) => obj is BigNumber other && this == other;

    public override readonly int GetHashCode() => (int)_value;

    private readonly ulong ToUInt64()
    {
        var value = _value;
        for (var i = 0ul; i < _digit; i++)
            value *= _unit;
        return value;
    }

    /// <summary>
    /// Returns this number with another mantissa. If the mantissa is below 1, lowers the exponent to keep its digits.
    /// </summary>
    private readonly BigNumber WithMantissa(float mantissa)
    {
        var digit = _digit;
        if (mantissa < 1f)
        {
            if (digit == 0)
                return Zero;
            digit--;
            mantissa *= _unit;
        }
        var result = new BigNumber { _value = (ulong)mantissa, _digit = digit };
        result.Calc();
        return result;
    }

    /// <summary>
    /// Converts both numbers to the same exponent. Leaves them unchanged if one is at least 1000^3 times the other, which is
    /// negligible then.
    /// </summary>
    private static void DigitBlance(ref BigNumber a, ref BigNumber b)
    {
        if (a._digit < b._digit)
        {
            DigitBlance(ref b, ref a);
            return;
        }
        var exponentDifference = a._digit - b._digit;
        if (exponentDifference > 2)
            return;
        for (; exponentDifference > 0; exponentDifference--)
        {
            a._value *= _unit;
            a._digit--;
        }
    }
}
