/*
 * Each test writes XML files to a temporary folder, creates objects from them with Template.Create
 * or Template.Copy, and inspects the resulting components. The constructor points the static
 * template folder and log sink at this instance, and Dispose puts the previous ones back. The
 * nested types are the components and data that the XML names: elements create them, attributes
 * set their members, and named elements fill fields of their ancestors. Loading errors go to the
 * log instead of being thrown, so tests of valid templates also assert that the log is empty.
 */
using System.Numerics;

namespace Emberwatch.Engine.Tests.Templates;

/// <summary>Writes template files and checks the objects created from them.</summary>
public sealed class TemplateTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("templates").FullName;
    /// <summary>
    /// Field initializers run before the constructor's body, so this and the original sink are read
    /// before the constructor replaces them.
    /// </summary>
    private readonly string? _originalFolder = TemplateFile.SourceFolder;
    private readonly List<string> _log = [];
    private readonly Action<LogLevel, string, string> _originalSink = Log.Sink;

    public TemplateTests()
    {
        HeadlessHost.Reset();
        TemplateFile.SourceFolder = _folder;
        // Several tests write the same paths, such as UI/Box, so no template of an earlier test
        // may remain in the static cache.
        Template.ClearCache();
        Log.Sink = (_, _, message) => _log.Add(message);
    }

    public void Dispose()
    {
        Log.Sink = _originalSink;
        TemplateFile.SourceFolder = _originalFolder;
        Template.ClearCache();
        Directory.Delete(_folder, recursive: true);
    }

    /// <summary>
    /// Takes a path as templates use it, relative to the folder and without extension: "Kit/Note"
    /// becomes Kit/Note.xml, with its folder created on demand.
    /// </summary>
    private void Write(string path, string xml)
    {
        var file = Path.Combine(_folder, path + ".xml");
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, xml);
        // Changes are detected by timestamp, which two quick writes could share.
        File.SetLastWriteTimeUtc(file, DateTime.UtcNow.AddSeconds(_writeCount++));
    }

    /// <summary>
    /// Seconds added to the next file's timestamp: 0 for the first write of a test, 1 for the
    /// second, so that a rewritten file gets a later time.
    /// </summary>
    private int _writeCount;

    // ---- components for the templates below

    public enum Mood { Calm, Angry }

    public interface IShiny;

    /// <summary>
    /// Its members differ in kind, type and capitalization to cover the ways a template can fill
    /// them: fields, properties, lists, nested data, an interface, an event and a private field.
    /// EventLog records calls in order.
    /// </summary>
    public class Panel : Component
    {
        public string Title = "";
        public float Width { get; set; } = 1;
        public Mood Mood;
        public Vector2 Size;
        public int[] Numbers = [];
        public Label? caption;
        public List<Star> stars = [];
        public SceneObject? lid;
        public IShiny? shiny;
        public Opening? Active;
        public Opening? inner;
        public Slots<Star>? slots;
        public Settings settings = new();
        public List<State> states = [];
        public Template? bullet;
        public string EventLog = "";
        [FromTemplate] private Label? hidden = null;
        public event Action? Closed;

        public Label? Hidden => hidden;

        public void Close() => EventLog += "closed ";

        public void Raise() => Closed?.Invoke();

        /// <summary>
        /// Records the caption's text at this moment, which shows whether references and attributes
        /// were already set when the hook ran.
        /// </summary>
        protected override void OnCreate() => EventLog += $"created with {caption?.Text} ";
    }

    public class Window : Panel;

    public class Label : Component
    {
        public string Text = "";
        public Action? Click;
    }

    public class Star : Component, IShiny
    {
        public Panel? owner;
    }

    public class Opening : Component
    {
        public SceneObject? lid;
    }

    /// <summary>
    /// Not a component itself: a field of this type is filled by wrapping the Holder that bears the
    /// field's name, passed to the constructor.
    /// </summary>
    public class Slots<T>(Holder holder)
    {
        public Holder Holder => holder;
    }

    public class Holder : Component
    {
        public SceneObject? template;
    }

    public class Settings
    {
        public bool Sound = true;
        public int Count;
    }

    public class State
    {
        public string Name = "";
        public List<SceneObject> On = [];
    }

    [Fact]
    public void Attributes_set_members_and_names_set_parent_fields_before_any_hook_runs()
    {
        // The bullet attribute names the very template being created, so it must only store a
        // reference; creating an object for it would never end.
        Write("UI/Box", """
            <Panel title="A box" width="2.5" mood="angry" Size="3 4" Numbers="1, 2, 3" settings.Sound="false" bullet="UI/Box" tag="box" at="5 6">
              <Object name="row">
                <Label name="caption" Text="first\nsecond" />
                <Star name="stars" />
                <Star name="star2" />
                <Object name="lid" active="false" />
              </Object>
              <Label name="hidden" />
            </Panel>
            """);

        var box = Template.Create("UI/Box").Get<Panel>()!;

        Assert.Empty(_log);
        Assert.Equal(("A box", 2.5f, Mood.Angry, new Vector2(3, 4)), (box.Title, box.Width, box.Mood, box.Size));
        Assert.Equal([1, 2, 3], box.Numbers);
        Assert.False(box.settings.Sound);
        Assert.Equal("UI/Box", box.bullet!.Path);
        Assert.Equal(("Box", "box", new Vector2(5, 6)), (box.Object.Name, box.Object.Tag, box.Object.LocalPosition));
        // The element named "stars" and the one named "star2" both join the list.
        Assert.Equal(2, box.stars.Count);
        Assert.Equal("lid", box.lid!.Name);
        Assert.False(box.lid.Active);
        Assert.NotNull(box.Hidden);
        // In a raw string \n is a backslash and a letter, and so it is in the file. The expected
        // text has a real line break, which the loader must produce.
        Assert.Equal("created with first\nsecond ", box.EventLog);
    }

    [Fact]
    public void An_element_can_have_more_components_nested_data_and_references_by_name()
    {
        Write("UI/Box", """
            <Panel with="Holder" Active="Opening" Closed="Close">
              <Add.Opening name="inner" lid="top" />
              <states Name="open" On="top, bottom" />
              <states Name="shut" />
              <Object name="lid" />
              <Object name="top"><Star owner="Box" name="shiny" /></Object>
              <Object name="bottom"><Label Click="Close" /></Object>
              <Holder name="slots"><Star name="template" /></Holder>
            </Panel>
            """);

        var box = Template.Create("UI/Box").Get<Panel>()!;

        Assert.Empty(_log);
        Assert.NotNull(box.Object.Get<Holder>());
        // This is a second Opening, made by the Active attribute. Without an attribute for its
        // lid, it finds the object of that name, whereas the one named "inner" is told to use
        // "top".
        Assert.Equal("lid", box.Active!.lid!.Name);
        Assert.Equal("top", box.inner!.lid!.Name);
        Assert.Equal(["open", "shut"], box.states.Select(static it => it.Name));
        Assert.Equal(["top", "bottom"], box.states[0].On.Select(static it => it.Name));
        // The root has no name attribute and is referred to by the last part of its template's
        // path, "Box".
        Assert.Same(box, ((Star)box.shiny!).owner);
        Assert.Equal("template", box.slots!.Holder.template!.Name);
        // Raising the event and invoking the label's Click each call Close on the panel, hence
        // "closed" twice after the text from OnCreate.
        box.Raise();
        box.Object.GetInChildren<Label>()!.Click!();
        Assert.EndsWith("closed closed ", box.EventLog);
    }

    [Fact]
    public void Templates_are_reused_through_styles_kit_elements_and_slots()
    {
        // "loud" builds on "plain": it keeps the width of 7 from the constant and replaces the
        // title.
        Write("Styles", """
            <Styles>
              <Constant name="wide" value="7" />
              <Panel name="plain" width="$wide" title="plain" />
              <Panel name="loud" style="plain" title="loud" />
            </Styles>
            """);
        // Braces take attributes of the using element, with a default after the bar. Without a
        // value, an attribute that is only a placeholder isn't set, so the style's title remains;
        // inside longer text it becomes empty; and an element whose "if" is empty is left out.
        Write("Kit/Window", """
            <Window style="{look|plain}" title="{title}">
              <Label name="caption" Text="{title|nobody}: {note}" />
              <Label name="extra" if="{note}" />
              <Object name="body"><Slot /></Object>
              <Slot name="foot"><Object name="empty foot" /></Slot>
            </Window>
            """);
        // The template has no placeholder for mood, so that attribute applies to its root element.
        // The first star goes to the unnamed slot, the second replaces the content of "foot".
        Write("UI/One", """<Window name="main" title="Hello" note="1" look="loud" mood="Angry"><Star /><Star slot="foot" /></Window>""");
        Write("UI/Two", """<Include from="Kit/Window" />""");

        var one = Template.Create("UI/One").Get<Window>()!;
        var two = Template.Create("UI/Two").Get<Window>()!;

        Assert.Empty(_log);
        Assert.Equal(("main", "Hello", 7f, Mood.Angry), (one.Object.Name, one.Title, one.Width, one.Mood));
        Assert.Equal("Hello: 1", one.caption!.Text);
        Assert.Equal(["caption", "extra", "body", "Star"], one.Object.Children.Select(static it => it.Name));
        Assert.Single(one.Object.FindChild("body")!.Children);
        Assert.Equal(("plain", "nobody: "), (two.Title, two.caption!.Text));
        Assert.Equal(["caption", "body", "empty foot"], two.Object.Children.Select(static it => it.Name));
    }

    [Fact]
    public void Every_element_of_a_screen_has_a_rectangle_anchored_to_its_parent()
    {
        Write("UI/Screen", """
            <Canvas>
              <Image name="window" width="400" height="300" dock="Top" margin="0 20" color="#ff8000">
                <Object name="body" fill="All" margin="10"><Text text="Hi" fontSize="30" dock="Left" /></Object>
              </Image>
            </Canvas>
            """);

        var window = Template.Create("UI/Screen").Children[0];

        Assert.Empty(_log);
        // The screen is 720 wide and Y grows upwards: X = (720 - 400) / 2 = 160, and Y = 1280 - 20
        // - 300 = 960. The body lies 10 further inside on each side.
        Assert.Equal(new Rect(160, 960, 400, 300), window.Get<UiRect>()!.WorldRect);
        Assert.Equal(new Rect(170, 970, 380, 280), window.FindChild("body")!.Get<UiRect>()!.WorldRect);
        Assert.Equal(new Color(1, 128 / 255f, 0), window.Get<Image>()!.Color);
        Assert.Equal("Hi", window.GetInChildren<Text>()!.Value);
    }

    [Fact]
    public void A_copied_part_has_its_original_values_and_keeps_references_to_its_surroundings()
    {
        Write("UI/List", """<Panel><Object name="slot" active="false"><Star owner="List" /></Object></Panel>""");
        var list = Template.Create("UI/List");
        // The copy must come from the template, not from the object's present state, so this name
        // may not appear in it. The copy is active although the original isn't.
        list.Children[0].Children[0].Name = "changed";

        var copy = Template.Copy(list.Children[0], list);

        Assert.True(copy.Active);
        // The owner lies outside the copied part, so the reference must lead to the existing
        // panel.
        Assert.Same(list.Get<Panel>(), copy.Children[0].Get<Star>()!.owner);
        Assert.Equal("Star", copy.Children[0].Name);
    }

    [Fact]
    public void A_changed_template_file_applies_to_the_next_object()
    {
        Write("Kit/Note", """<Label Text="old" />""");
        Write("UI/One", "<Panel><Note /></Panel>");
        Assert.Equal("old", Template.Create("UI/One").GetInChildren<Label>()!.Text);

        // Only the nested template changes. UI/One keeps its timestamp and the cache isn't
        // cleared, so the files a template uses must be checked as well.
        Write("Kit/Note", """<Label Text="new" />""");

        Assert.Equal("new", Template.Create("UI/One").GetInChildren<Label>()!.Text);
    }

    [Theory]
    [InlineData("<Nonsense />", "UI/Bad.xml(1): There is no component \"Nonsense\".")]
    [InlineData("<Panel>\n <Label colour='red' />\n</Panel>", "UI/Bad.xml(2): Label has no \"colour\".")]
    [InlineData("<Panel width='wide' />", "UI/Bad.xml(1): width: \"wide\" is not a valid Single")]
    [InlineData("<Panel lid='nowhere' />", "UI/Bad.xml(1): lid: there is no object \"nowhere\" in this template.")]
    [InlineData("<Panel style='odd' />", "UI/Bad.xml(1): There is no style \"odd\" for Panel.")]
    [InlineData("<Panel Closed='Explode' />", "UI/Bad.xml(1): Closed: there is no public method \"Explode\" without parameters here.")]
    [InlineData("<Panel title='$gold' />", "UI/Bad.xml(1): There is no constant \"$gold\".")]
    [InlineData("<Panel>\n <Piece wide='far' />\n</Panel>", "UI/Bad.xml(2): width: \"far\" is not a valid Single")]
    [InlineData("<Panel>\n <Piece look='odd' />\n</Panel>", "UI/Bad.xml(2): There is no style \"odd\" for Panel.")]
    public void An_error_is_logged_with_file_and_line_and_the_remaining_template_still_loads(string xml, string message)
    {
        // Used by the last two cases: the bad value takes effect inside this file, but the error
        // must name the line in UI/Bad that passed it.
        Write("Kit/Piece", "<Panel style='{look}' width='{wide}' />");
        Write("UI/Bad", xml);

        Assert.NotNull(Template.Create("UI/Bad"));

        // Exactly one message is allowed, so an error must not cause others. Only its beginning is
        // compared, as some messages may go on.
        Assert.StartsWith(message, Assert.Single(_log));
    }
}
