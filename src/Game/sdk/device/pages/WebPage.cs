/*
 * Turns HTML into a flat list of blocks in one pass over its tags, without building a tree. Parse
 * collects the text between tags in a buffer; closing tags such as /p and /h2 turn the buffer into
 * blocks, while links and checkboxes wait for the tag that completes them. Tags that the switch
 * doesn't handle are dropped, but their text stays in the buffer. WebPageBrowser displays the
 * result and submits FormFields, plus the player's answers, to FormAction.
 */
using System.Net;
using System.Text;
using System.Text.RegularExpressions;

namespace HVT;

public enum PageElement
{
    Heading,
    Subheading,
    Paragraph,
    Bullet,
    Link,
    Checkbox,

    /// <summary>Button that submits the form.</summary>
    SubmitButton,
}

/// <param name="Target">URL of a link.</param>
/// <param name="Name">Form field that a checkbox sets to <paramref name="Value"/>.</param>
/// <param name="Anchor">Id by which a URL can refer to this block.</param>
public sealed record PageBlock(PageElement Element, string Text, string Target = "", string Name = "", string Value = "", string Anchor = "");

/// <summary>The readable content of a web page: headings, paragraphs, lists, links and one form.</summary>
public sealed partial class WebPage
{
    private readonly List<PageBlock> _blocks = [];
    private readonly List<(string Name, string Value)> _formFields = [];

    public string Title { get; private set; } = "";

    public IReadOnlyList<PageBlock> Blocks => _blocks;

    /// <summary>URL to which the form is submitted; null if the page has no form.</summary>
    public string? FormAction { get; private set; }

    public bool IsPostForm { get; private set; }

    /// <summary>Form fields that are sent regardless of the player's input.</summary>
    public IReadOnlyList<(string Name, string Value)> FormFields => _formFields;

    /// <summary>Whether the form is submitted automatically, because it has no button.</summary>
    public bool IsSubmittedAutomatically => FormAction is not null && !_blocks.Exists(static block => block.Element == PageElement.SubmitButton);

    public static WebPage Parse(string html)
    {
        var page = new WebPage();
        var text = new StringBuilder();
        // State that outlives a single tag: links waiting for their paragraph to end, the current
        // block's id, the latest href, and a checkbox waiting for its label.
        var (links, anchor, target, checkbox) = (new List<PageBlock>(), "", (string?)null, ((string, string)?)null);
        var start = 0;
        foreach (Match tag in TagRegex().Matches(html))
        {
            text.Append(html, start, tag.Index - start);
            start = tag.Index + tag.Length;
            var attributes = tag.Groups["attributes"].Value;
            switch (tag.Groups["name"].Value.ToLowerInvariant())
            {
                case "title" or "h1" or "h2" or "p" or "li":
                    // Discards loose text before the block, which would otherwise become part of
                    // it.
                    text.Clear();
                    anchor = GetAttributeValue(attributes, "id");
                    break;
                case "/title":
                    page.Title = TakeText();
                    break;
                // A heading that repeats the title is left out, which works if the title comes
                // first.
                case "/h1":
                    if (TakeText() is var heading && heading != page.Title)
                        page._blocks.Add(new PageBlock(PageElement.Heading, heading, Anchor: anchor));
                    break;
                case "/h2":
                    page._blocks.Add(new PageBlock(PageElement.Subheading, TakeText(), Anchor: anchor));
                    break;
                case "a":
                    target = GetAttributeValue(attributes, "href");
                    text.Append('\u0002'); // marks the start of the link's text
                    break;
                case "/a" when target is not null:
                    // For "See ", the marker and "our terms", from is 4 and the length 14, so 9
                    // characters from index 5 give the link's text. Removing the marker leaves
                    // "See our terms" for the paragraph.
                    var from = text.ToString().LastIndexOf('\u0002');
                    links.Add(new PageBlock(PageElement.Link, DecodeText(text.ToString(from + 1, text.Length - from - 1)), target));
                    text.Remove(from, 1);
                    break;
                case "/p" or "/li":
                    var words = TakeText();
                    // Don't add a text block for a paragraph that only consists of a link: the link has its own block.
                    if (words.Length > 0 && !(links.Count == 1 && links[0].Text == words))
                        page._blocks.Add(new PageBlock(tag.Groups["name"].Value == "/p" ? PageElement.Paragraph : PageElement.Bullet, words, Anchor: anchor));
                    // Links follow the text they were in. One outside a paragraph or list item
                    // waits for the next to close.
                    page._blocks.AddRange(links);
                    links.Clear();
                    break;
                case "form":
                    // Empty, not null, if the form has no action, so the page still counts as
                    // having a form.
                    page.FormAction = GetAttributeValue(attributes, "action");
                    page.IsPostForm = GetAttributeValue(attributes, "method").Equals("post", StringComparison.OrdinalIgnoreCase);
                    break;
                case "input" when GetAttributeValue(attributes, "type") == "checkbox":
                    // Kept out of _formFields, whose values are sent regardless of input. With a
                    // hidden field news=0 and a checkbox news=1, an unticked box sends 0; a ticked
                    // one, passed to SubmitForm as an answer, replaces it with 1.
                    checkbox = (GetAttributeValue(attributes, "name"), GetAttributeValue(attributes, "value"));
                    break;
                case "input":
                    page._formFields.Add((GetAttributeValue(attributes, "name"), GetAttributeValue(attributes, "value")));
                    break;
                case "/label" when checkbox is var (name, value):
                    page._blocks.Add(new PageBlock(PageElement.Checkbox, TakeText(), Name: name, Value: value));
                    checkbox = null;
                    break;
                case "/button":
                    page._blocks.Add(new PageBlock(PageElement.SubmitButton, TakeText()));
                    break;
            }
        }
        return page;

        string TakeText()
        {
            var words = DecodeText(text.ToString());
            text.Clear();
            return words;
        }
    }

    /// <summary>
    /// Whitespace is collapsed and trimmed before entities are decoded, so an encoded non-breaking
    /// space at either end survives.
    /// </summary>
    private static string DecodeText(string text) => WebUtility.HtmlDecode(WhitespaceRegex().Replace(text, " ").Trim());

    /// <summary>
    /// Returns the first match, or an empty string if there is none. Names are compared whole, so
    /// "id" doesn't match data-id.
    /// </summary>
    private static string GetAttributeValue(string attributes, string name)
    {
        foreach (Match attribute in AttributeRegex().Matches(attributes))
            if (attribute.Groups[1].Value.Equals(name, StringComparison.OrdinalIgnoreCase))
                return WebUtility.HtmlDecode(attribute.Groups[2].Value);
        return "";
    }

    /// <summary>
    /// The name keeps the slash of a closing tag, by which the switch tells /p from p. The
    /// exclamation mark lets a doctype match, which keeps it out of the text.
    /// </summary>
    [GeneratedRegex("<(?<name>/?[a-zA-Z0-9!]+)(?<attributes>[^>]*)>")]
    private static partial Regex TagRegex();

    /// <summary>
    /// Finds values in double quotes only.
    /// </summary>
    [GeneratedRegex("([a-zA-Z-]+)=\"([^\"]*)\"")]
    private static partial Regex AttributeRegex();

    [GeneratedRegex("[ \t\r\n]+")]
    private static partial Regex WhitespaceRegex();
}
