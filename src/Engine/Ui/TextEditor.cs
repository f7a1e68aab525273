using System.Globalization;

namespace Emberwatch.Engine;

/// <summary>Text, caret and selection of a single-line text field, and the editing commands. Doesn't display anything.</summary>
internal sealed class TextEditor
{
    public string Text { get; private set; } = "";

    /// <summary>Index of the character after the caret.</summary>
    public int Caret { get; private set; }

    /// <summary>
    /// The fixed end of the selection, opposite the caret. Equal to <see cref="Caret"/> if nothing is selected.
    /// </summary>
    public int SelectionAnchor { get; private set; }

    /// <summary>Max. number of characters; 0 for no limit.</summary>
    public int MaxLength { get; set; }

    public int Start => Math.Min(Caret, SelectionAnchor);

    public int End => Math.Max(Caret, SelectionAnchor);

    public string SelectedText => Text[Start..End];

    public void Set(string text)
    {
        Text = Truncate(ToSingleLine(text), MaxLength);
        Caret = SelectionAnchor = Text.Length;
    }

    /// <summary>Replaces the selection with a text, which is cut off at the <see cref="MaxLength"/>.</summary>
    public void Insert(string text)
    {
        var freeLength = MaxLength > 0 ? MaxLength - (Text.Length - (End - Start)) : 0;
        text = MaxLength > 0 && freeLength <= 0 ? "" : Truncate(ToSingleLine(text), freeLength);
        var caret = Start + text.Length;
        Text = Text[..Start] + text + Text[End..];
        Caret = SelectionAnchor = caret;
    }

    /// <summary>Deletes the selection. If there is none, deletes the letter after or before the caret.</summary>
    public void Delete(bool forwards)
    {
        if (Start == End)
            Move(GetCaretTarget(forwards, byWord: false), select: true);
        Insert("");
    }

    public void Move(int to, bool select)
    {
        Caret = Math.Clamp(to, 0, Text.Length);
        if (!select)
            SelectionAnchor = Caret;
    }

    /// <summary>
    /// Moves the caret like an arrow key: by a letter or word or, to deselect text, to the start or end of the selection.
    /// </summary>
    public void MoveCaretByArrowKey(bool forwards, bool byWord, bool select) =>
        Move(Start != End && !select ? forwards ? End : Start : GetCaretTarget(forwards, byWord), select);

    public void SelectAll()
    {
        SelectionAnchor = 0;
        Caret = Text.Length;
    }

    private int GetCaretTarget(bool forwards, bool byWord)
    {
        if (forwards)
        {
            var next = GetNextIndex(Caret);
            while (byWord && next < Text.Length && !IsWordStart(next))
                next = GetNextIndex(next);
            return next;
        }
        var previous = GetPreviousIndex(Caret);
        while (byWord && previous > 0 && !IsWordStart(previous))
            previous = GetPreviousIndex(previous);
        return previous;
    }

    private bool IsWordStart(int index) => Text[index] != ' ' && Text[index - 1] == ' ';

    /// <summary>Index of the next visible letter, which can consist of several characters (grapheme cluster).</summary>
    private int GetNextIndex(int index) => index >= Text.Length ? Text.Length : index + StringInfo.GetNextTextElementLength(Text, index);

    private int GetPreviousIndex(int index)
    {
        var last = 0;
        for (var i = 0; i < index; i = GetNextIndex(i))
            last = i;
        return last;
    }

    /// <summary>Makes pasted text a single line: line breaks become spaces, other control characters are removed.</summary>
    private static string ToSingleLine(string text) =>
        text.AsSpan().IndexOfAnyInRange('\0', '\x1f') < 0 ? text
            : string.Concat(text.Replace("\r\n", " ").Select(static it => it is '\n' or '\t' ? ' ' : it).Where(static it => !char.IsControl(it)));

    private static string Truncate(string text, int limit)
    {
        if (limit <= 0 || text.Length <= limit)
            return text;
        var end = 0;
        while (end + StringInfo.GetNextTextElementLength(text, end) is var next && next <= limit)
            end = next;
        return text[..end];
    }
}
