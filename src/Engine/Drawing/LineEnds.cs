namespace Emberwatch.Engine;

/// <summary>
/// Where a line may end although no blank stands there: behind a hyphen, and within Chinese, Japanese and Thai, which
/// write their words without blanks; where the text marks the ends of its words, only there. Korean has blanks and follows the Latin rules.
/// </summary>
internal static class LineEnds
{
    /// <summary>An end of a word that nobody sees. The Thai texts have them, and Japanese and Chinese headings.</summary>
    public const char WordEnd = '\u200b';

    /// <summary>Where a long word may part. Nobody sees it but at the end of a line, as a hyphen.</summary>
    public const char SoftHyphen = '\u00ad';

    /// <summary>Never the first in a line: closing marks, small kana and signs that lengthen or repeat what stands before.</summary>
    private const string NeverFirst = "、。，．・：；！？）］｝〕〉》」』】〗〙〟" + "ぁぃぅぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶーゝゞヽヾ々〻〜～" + "ๆฯ"
        + ",.:;!?)]}%'\"’”›»…‥—–°％";

    /// <summary>Never the last in a line: opening marks, and what makes sense only with the number behind it.</summary>
    private const string NeverLast = "（［｛〔〈《「『【〖〘〝" + "([{'\"‘“‹«¿¡" + "第＋−+№";

    /// <param name="wordsMarked">The text says where its words end.</param>
    public static bool Between(char before, char after, bool wordsMarked)
    {
        var may = before switch
        {
            '-' or '–' or '—' or '/' => !char.IsAsciiDigit(after),
            >= '0' and <= '9' => false, // a number stays with what it counts
            _ when IsThai(before) && IsThai(after) => !wordsMarked && SyllableEnds(before, after),
            _ when wordsMarked && char.IsLetter(before) && char.IsLetter(after) => false,
            _ => (IsFree(before) || IsFree(after)) && !IsHangul(before) && !IsHangul(after),
        };
        return may && !NeverFirst.Contains(after) && !NeverLast.Contains(before);
    }

    /// <summary>Han, kana and their marks.</summary>
    private static bool IsFree(char letter) => letter is >= '\u2e80' and < '\u3130' or >= '\u3190' and < '\ua000' or >= '\uf900' and < '\ufb00'
        or >= '\uff01' and < '\uff61' or >= '\ud840' and < '\ud88e';

    private static bool IsHangul(char letter) => letter is >= '가' and <= '힣';

    private static bool IsThai(char letter) => letter is > '\u0e00' and < '\u0e5c';

    /// <summary>For Thai that players write. Without a dictionary only these are sure: before a vowel that is written first, and behind one that ends its syllable.</summary>
    private static bool SyllableEnds(char before, char after) =>
        before is 'ะ' or 'ำ' or 'ๆ' or 'ฯ' || after is >= 'เ' and <= 'ไ' && before is < 'เ' or > 'ไ';
}
