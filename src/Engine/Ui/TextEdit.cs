using System.Globalization;

namespace Emberwatch.Engine;

/// <summary>A line of text being written: a caret, a selection, and what keys do to them. Knows nothing of its looks.</summary>
internal sealed class TextEdit
{
    public string Text { get; private set; } = "";

    /// <summary>Index in the text before which the caret stands.</summary>
    public int Caret { get; private set; }

    /// <summary>The other end of the selection; the caret itself when nothing is selected.</summary>
    public int Mark { get; private set; }

    /// <summary>Most characters, 0 for no limit.</summary>
    public int Limit { get; set; }

    public int Start => Math.Min(Caret, Mark);

    public int End => Math.Max(Caret, Mark);

    public string Selected => Text[Start..End];

    public void Set(string text)
    {
        Text = Cut(Clean(text), Limit);
        Caret = Mark = Text.Length;
    }

    /// <summary>Puts text in the place of the selection, as much as there is room for.</summary>
    public void Insert(string text)
    {
        var room = Limit > 0 ? Limit - (Text.Length - (End - Start)) : 0;
        text = Limit > 0 && room <= 0 ? "" : Cut(Clean(text), room);
        var at = Start + text.Length;
        Text = Text[..Start] + text + Text[End..];
        Caret = Mark = at;
    }

    /// <summary>Removes the selection, or the letter behind or before the caret.</summary>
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

    /// <summary>An arrow key: first it leaves the selection, then it goes a letter or a word on.</summary>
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

    /// <summary>What a reader sees as one letter may be several characters.</summary>
    private int Next(int at) => at >= Text.Length ? Text.Length : at + StringInfo.GetNextTextElementLength(Text, at);

    private int Previous(int at)
    {
        var last = 0;
        for (var i = 0; i < at; i = Next(i))
            last = i;
        return last;
    }

    /// <summary>One line: pasted breaks become blanks, other control characters go.</summary>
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
