using System.Globalization;

namespace Emberwatch.Engine;

/// <summary>Text, caret and selection of a single-line text field, and the editing commands. Doesn't display anything.</summary>
internal sealed class TextEdit
{
    public string Text { get; private set; } = "";

    /// <summary>Index of the character after the caret.</summary>
    public int Caret { get; private set; }

    /// <summary>The other end of the selection. Equal to <see cref="Caret"/> if nothing is selected.</summary>
    public int Mark { get; private set; }

    /// <summary>Max. number of characters; 0 for no limit.</summary>
    public int Limit { get; set; }

    public int Start => Math.Min(Caret, Mark);

    public int End => Math.Max(Caret, Mark);

    public string Selected => Text[Start..End];

    public void Set(string text)
    {
        Text = Cut(Clean(text), Limit);
        Caret = Mark = Text.Length;
    }

    /// <summary>Replaces the selection with a text, which is cut off at the <see cref="Limit"/>.</summary>
    public void Insert(string text)
    {
        var room = Limit > 0 ? Limit - (Text.Length - (End - Start)) : 0;
        text = Limit > 0 && room <= 0 ? "" : Cut(Clean(text), room);
        var at = Start + text.Length;
        Text = Text[..Start] + text + Text[End..];
        Caret = Mark = at;
    }

    /// <summary>Deletes the selection. If there is none, deletes the letter after or before the caret.</summary>
    public void Delete(bool forwards)
    {
        if (Start == End)
            Move(Step(forwards, word: false), select: true);
        Insert("");
    }

    public void Move(int to, bool select)
    {
        Caret = Math.Clamp(to, 0, Text.Length);
        if (!select)
            Mark = Caret;
    }

    /// <summary>Handles an arrow key: moves to the end of the selection or, if there is none, by a letter or word.</summary>
    public void Walk(bool forwards, bool word, bool select) =>
        Move(Start != End && !select ? forwards ? End : Start : Step(forwards, word), select);

    public void SelectAll()
    {
        Mark = 0;
        Caret = Text.Length;
    }

    private int Step(bool forwards, bool word)
    {
        if (forwards)
        {
            var at = Next(Caret);
            while (word && at < Text.Length && !IsWordStart(at))
                at = Next(at);
            return at;
        }
        var before = Previous(Caret);
        while (word && before > 0 && !IsWordStart(before))
            before = Previous(before);
        return before;
    }

    private bool IsWordStart(int at) => Text[at] != ' ' && Text[at - 1] == ' ';

    /// <summary>Index of the next visible letter, which can consist of several characters (grapheme cluster).</summary>
    private int Next(int at) => at >= Text.Length ? Text.Length : at + StringInfo.GetNextTextElementLength(Text, at);

    private int Previous(int at)
    {
        var last = 0;
        for (var i = 0; i < at; i = Next(i))
            last = i;
        return last;
    }

    /// <summary>Makes pasted text a single line: line breaks become spaces, other control characters are removed.</summary>
    private static string Clean(string text) =>
        text.AsSpan().IndexOfAnyInRange('\0', '\x1f') < 0 ? text
            : string.Concat(text.Replace("\r\n", " ").Select(static it => it is '\n' or '\t' ? ' ' : it).Where(static it => !char.IsControl(it)));

    private static string Cut(string text, int limit)
    {
        if (limit <= 0 || text.Length <= limit)
            return text;
        var end = 0;
        while (end + StringInfo.GetNextTextElementLength(text, end) is var next && next <= limit)
            end = next;
        return text[..end];
    }
}
