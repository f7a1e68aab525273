using System.Globalization;
using System.Text;
using System.Text.Json;
using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder;

/// <summary>
/// Turns a measured page into the first version of a template: everything in its place, with the kit's pieces and
/// styles where the page used them. Names, lists, texts by key and life are for the one who takes it on.
/// </summary>
internal static class PageCommand
{
    private static readonly (string Class, string Style)[] s_grounds =
    [
        ("panel-dark", "panelDark"), ("panel", "panel"), ("sheet", "sheet"), ("inset", "inset"), ("frame", "frame"), ("strip", "strip"),
        ("toast", "toast"), ("tip", "tip"), ("bubble", "bubble"), ("field", "field"), ("purse", "purse"), ("pill", "pill"), ("card", "card"),
    ];

    public static void Run(string page, string template)
    {
        using var json = JsonDocument.Parse(File.ReadAllText(page));
        var name = Path.GetFileNameWithoutExtension(page);
        var xml = new StringBuilder();
        xml.AppendLine(CultureInfo.InvariantCulture, $"<UiRect name=\"{name}\" fill=\"All\">");
        var screen = new MeasuredBox(json.RootElement);
        if (screen.Sprite.Length > 0)
            xml.AppendLine(CultureInfo.InvariantCulture, $"  <Image sprite=\"{screen.Sprite}\" fill=\"All\" fit=\"Cover\" />");
        foreach (var child in screen.Children)
            Write(xml, child, 1, flows: false);
        xml.AppendLine("</UiRect>");
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(template))!);
        File.WriteAllText(template, xml.ToString());
    }

    private static void Write(StringBuilder xml, MeasuredBox box, int depth, bool flows)
    {
        var element = Describe(box, out var children);
        var tag = element.Split(' ')[0];
        xml.Append(' ', depth * 2).Append('<').Append(tag).Append(Mark("name", box.Id)).Append(element[tag.Length..]);
        if (box.Is("dim") || box.Is("deep"))
        {
            xml.AppendLine(" />");
            return;
        }
        Place(xml, box, flows);
        var label = children && box.Words.Length > 0;
        if (!label && (!children || !box.Children.Any()))
        {
            xml.AppendLine(" />");
            return;
        }
        xml.AppendLine(">");
        if (label)
            xml.Append(' ', depth * 2 + 2).Append("<Text").Append(Mark("style", TextStyle(box, centred: true))).Append(Mark("text", box.Words)).AppendLine(" />");
        foreach (var child in box.Children)
            Write(xml, child, depth + 1, box.Flow.Length > 0);
        xml.Append(' ', depth * 2).Append("</").Append(tag).AppendLine(">");
    }

    /// <summary>Element and looks; what the kit's piece shows by itself is not written again.</summary>
    private static string Describe(MeasuredBox box, out bool children)
    {
        children = false;
        if (box.Any("dim", "deep") is { Length: > 0 } shade)
            return $"Image style=\"{shade}\"";
        if (box.Is("btn"))
        {
            var icon = box.Children.Select(static it => it.Sprite).FirstOrDefault(static it => it.Length > 0 && it != "UI.badge_red");
            var words = box.Words.Length > 0 ? box.Words : box.Children.Select(static it => it.Words).FirstOrDefault(static it => it.Length > 0) ?? "";
            return (box.Is("small") ? "SmallButton" : box.Is("big") ? "BigButton" : "PopupButton") + Mark("look", box.Any("yellow", "green", "red", "grey", "wood")) + Mark("icon", icon ?? "") + Mark("text", words);
        }
        if (box.Is("ribbon"))
            return "Ribbon" + Mark("title", string.Join(' ', box.Children.Select(static it => it.Words)));
        if (box.Is("slot"))
            return "GearSlot" + Mark("edge", Number(box.Width));
        if (box.Is("stars"))
            return "Stars" + Mark("edge", Number(box.Children.FirstOrDefault()?.Width ?? 36));
        if (box.Is("bar"))
            return "Bar" + Mark("look", box.Any("green", "red", "blue"));
        if (box.Is("menu"))
            return "MenuButton" + Mark("icon", box.Children.FirstOrDefault()?.Sprite ?? "") + Mark("text", string.Join(' ', box.Children.Select(static it => it.Words).Where(static it => it.Length > 0)));
        if (box.Is("round"))
            return "RoundButton" + Mark("icon", box.Children.FirstOrDefault()?.Sprite ?? "");
        if (box.Is("dot"))
            return "Dot";
        if (box.Is("tag") && !box.Is("tier"))
            return "Tag" + Mark("text", box.Words);
        if (box.Is("pill") && box.Children.ToArray() is [{ Sprite.Length: > 0 } sign, { Words.Length: > 0 } number])
            return "Sum" + Mark("icon", sign.Sprite) + Mark("edge", Number(sign.Width)) + Mark("type", Size(number)) + Mark("text", number.Words);
        if (box.Sprite == "UI.button_close")
            return "CloseButton";
        if (box.Words.Length > 0 && box.Slice.Length == 0)
            return "Text" + Mark("style", TextStyle(box)) + Mark("text", box.Words);
        children = true;
        return Ground(box);
    }

    private static string Ground(MeasuredBox box)
    {
        var group = box.Flow is [var way, var gap, var justify, var align, ..] ? Group(way, gap, justify, align, box.Flow[^1] == "wrap") : "";
        var style = box.Slice.Length > 0 ? s_grounds.FirstOrDefault(it => box.Is(it.Class)).Style ?? "" : box.Any("halo", "sunburst");
        var sprite = style.Length > 0 ? "" : box.Slice.Length > 0 ? box.Slice : box.Sprite;
        var colour = style.Length > 0 || sprite.Length > 0 ? "" : Hex(box.Colour);
        var image = style.Length + sprite.Length + colour.Length > 0;
        var made = (image ? "Image" : group.Length > 0 ? group.Split(' ')[0] : "Object") + Mark("style", style) + Mark("sprite", sprite) + Mark("color", colour);
        if (box.Slice.Length > 0 && Assets.HasSprite(box.Slice) && box.SliceWidth / Assets.FindSprite(box.Slice)!.Slice.Top is var corner && MathF.Abs(corner - 1) > 0.02f)
            made += Mark("corner", Number(corner));
        var tag = group.Split(' ')[0];
        return made + Mark("with", $"{(image ? tag : "")} {(box.Clips ? "Mask" : "")}".Trim()) + group[tag.Length..];
    }

    private static string Group(string way, string gap, string justify, string align, bool wrap) =>
        (way == "column" ? "Column" : "Row") + Mark("gap", gap == "0" ? "" : gap)
        + Mark("justify", justify switch { "flex-start" or "normal" => "Start", "flex-end" => "End", "space-between" => "SpaceBetween", _ => "" })
        + Mark("align", align switch { "flex-start" => "Start", "flex-end" => "End", "normal" => "Stretch", _ => "" })
        + Mark("wrap", wrap ? "true" : "");

    private static string TextStyle(MeasuredBox box, bool centred = false)
    {
        var size = Size(box);
        var lit = box.Is("lit") || box.Outlined;
        var tint = box.Any("gold", "good", "bad", "mist", "note");
        return string.Join(' ', new[] { lit ? "lit" : "", size, tint, !lit && box.Weight >= 900 && size.Length == 1 ? "name" : "", box.Align.Length == 0 && !centred ? "left" : "" }
            .Where(static it => it.Length > 0));
    }

    private static string Size(MeasuredBox box) => box.FontSize switch { <= 24 => "s", <= 28 => "m", <= 36 => "l", <= 48 => "xl", _ => "xxl" };

    private static void Place(StringBuilder xml, MeasuredBox box, bool flows)
    {
        var words = box.Words.Length > 0 && box.Slice.Length == 0;
        if (box.Is("menu"))
        {
            xml.Append(Mark("dock", "Top Left")).Append(Mark("at", $"{Number(box.X + 4)} {Number(box.Y + 4)}")); // the disc; the name hangs below
            return;
        }
        if (!flows)
            xml.Append(Mark("dock", "Top Left")).Append(Mark("at", $"{Number(box.X)} {Number(box.Y)}"));
        // Words that begin at the left take the room they need; those in the middle need to know of what.
        if (!words || box.Align.Length > 0 || box.Height > box.LineHeight * 1.5f)
            xml.Append(Mark("size", $"{Number(box.Width)} {Number(box.Height)}"));
        if (box.Turn != 0)
            xml.Append(Mark("rotation", Number(-box.Turn)));
        if (box.Scale != 1 || box.Flipped)
            xml.Append(Mark("scale", $"{(box.Flipped ? "-" : "")}{Number(box.Scale)} {Number(box.Scale)}"));
        if (box.Alpha != 1)
            xml.Append(words || box.Sprite.Length > 0 && !box.Is("slot") ? "" : Mark("with", "UiGroup")).Append(Mark("alpha", Number(box.Alpha)));
    }

    private static string Mark(string name, string value) => value.Length == 0 ? "" : $" {name}=\"{System.Security.SecurityElement.Escape(value)}\"";

    private static string Number(float value) => MathF.Round(value, 2).ToString(CultureInfo.InvariantCulture);

    /// <summary>"rgba(22, 14, 38, 0.74)" as templates write it.</summary>
    private static string Hex(string colour)
    {
        if (colour.Length == 0)
            return "";
        var parts = colour[(colour.IndexOf('(') + 1)..^1].Split(',').Select(static it => float.Parse(it, CultureInfo.InvariantCulture)).ToArray();
        return new Color(parts[0] / 255, parts[1] / 255, parts[2] / 255, parts.Length > 3 ? parts[3] : 1).ToString();
    }
}
