namespace Emberwatch.Engine;

/// <summary>
/// Finds line breaks where there is no space: after hyphens, and in Chinese, Japanese and Thai, which don't separate
/// words. If a text marks its word boundaries, its words are never split. Korean uses spaces and follows the Latin rules.
/// </summary>
internal static class LineBreaks
{
    /// <summary>Zero-width space. Marks word boundaries in Thai texts and in Japanese and Chinese headings.</summary>
    public const char WordBoundary = '\u200b';

    /// <summary>Marks where a long word can be split. Shown as a hyphen, but only at the end of a line.</summary>
    public const char SoftHyphen = '\u00ad';

    /// <summary>Characters that can't start a line: closing punctuation, small kana, repetition and length marks.</summary>
    private const string NeverAtLineStart = "、。，．・：；！？）］｝〕〉》」』】〗〙〟" + "ぁぃぅぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶーゝゞヽヾ々〻〜～" + "ๆฯ"
        + ",.:;!?)]}%'\"’”›»…‥—–°％";

    /// <summary>Characters that can't end a line: opening punctuation, and signs that belong to the next number.</summary>
    private const string NeverAtLineEnd = "（［｛〔〈《「『【〖〘〝" + "([{'\"‘“‹«¿¡" + "第＋−+№";

    public static bool CanBreakBetween(char before, char after, bool hasWordBoundaries)
    {
        var canBreak = before switch
        {
            '-' or '–' or '—' or '/' => !char.IsAsciiDigit(after),
            >= '0' and <= '9' => false, // no line break after a digit: it would separate a number from its unit
            _ when IsThai(before) && IsThai(after) => !hasWordBoundaries && IsSyllableBoundary(before, after),
            _ when hasWordBoundaries && char.IsLetter(before) && char.IsLetter(after) => false,
            _ => (IsHanOrKana(before) || IsHanOrKana(after)) && !IsHangul(before) && !IsHangul(after),
        };
        return canBreak && !NeverAtLineStart.Contains(after) && !NeverAtLineEnd.Contains(before);
    }

    /// <summary>Han characters, kana and their punctuation: a line can break between any two of them.</summary>
    private static bool IsHanOrKana(char letter) => letter is >= '\u2e80' and < '\u3130' or >= '\u3190' and < '\ua000' or >= '\uf900' and < '\ufb00'
        or >= '\uff01' and < '\uff61' or >= '\ud840' and < '\ud88e';

    private static bool IsHangul(char letter) => letter is >= '가' and <= '힣';

    private static bool IsThai(char letter) => letter is > '\u0e00' and < '\u0e5c';

    /// <summary>
    /// Whether a Thai syllable ends between two characters. Only needed for text written by players, which has no marked word
    /// boundaries. Without a dictionary, two cases are certain: before a leading vowel, and after a letter that ends a syllable.
    /// </summary>
    private static bool IsSyllableBoundary(char before, char after) =>
        before is 'ะ' or 'ำ' or 'ๆ' or 'ฯ' || after is >= 'เ' and <= 'ไ' && before is < 'เ' or > 'ไ';
}
