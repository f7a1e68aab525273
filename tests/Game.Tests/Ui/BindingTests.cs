/*
 * Tests data binding between a view model and widgets, and the reflection helpers for types and
 * member paths. Bind creates operators that name their source member, BindBindings connects them
 * to a card, and from then on the test changes the card's values and reads the widgets.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Ui;

public sealed class BindingTests : UiTestBase
{
    /// <summary>
    /// The sources "title" and "plain" are the names of private fields here. The latter is declared
    /// as the bare interface, without a value type.
    /// </summary>
    private sealed class Card
    {
        private readonly BindValue<string> title = new("Whip");
        public readonly BindValue<bool> isNew = new();
        private readonly IBindValue plain = new BindValue<string>("never");

        public BindValue<string> Title => title;

        public IBindValue Plain => plain;
    }

    private static T Bind<T>(SceneObject root, string source, T bindOperator) where T : BindOperator
    {
        // The source is set by reflection, and before BindBindings is called, which needs it to
        // find the member.
        Member.Find(typeof(DataBinding), "source")!.Set(bindOperator.binding, source);
        return new SceneObject(source, root).Add(bindOperator);
    }

    [Fact]
    public void Widgets_follow_the_values_they_are_bound_to()
    {
        var root = new SceneObject("card", UiManager.SceneRoot.safeArea);
        var text = new SceneObject("text", root).Add<Text>();
        var mark = new SceneObject("mark", root);
        var other = new SceneObject("other", root);
        var title = Bind(root, "title", new TextTextSetter { text = text });
        var isNew = Bind(root, "isNew", new GameObjectActiveSetter { obj = mark });
        // Active only while the title equals "Saw", so it starts hidden with "Whip".
        Bind(root, "title", new GameObjectActiveSetter_string { strValue = "Saw", obj = other });
        // Aims at the same text as the title's setter, yet "never" must not appear there.
        Bind(root, "plain", new TextTextSetter { text = text });
        var card = new Card();

        ViewBehaviour.BindBindings(root, card);
        Assert.Equal(("Whip", false, false), (text.Value, mark.Active, other.Active));

        // An operator on an inactive object still passes values on: the mark is shown after this.
        isNew.Object.SetActive(false);
        card.isNew.Value = true;
        card.Title.Value = "Saw";
        Assert.Equal(("Saw", true, true), (text.Value, mark.Active, other.Active));

        // A disabled operator misses the change, and enabling it doesn't catch up: the text stays
        // "Saw" although the title is "Axe".
        title.Enabled = false;
        card.Title.Value = "Axe";
        title.Enabled = true;
        Assert.Equal("Saw", text.Value);
    }

    [Fact]
    public void Reflection_helpers_resolve_types_and_property_paths()
    {
        Assert.Equal("Dictionary<Int32,String>", typeof(Dictionary<int, string>).GetFriendlyName());
        Assert.Equal("BindingTests.Card", typeof(Card).GetFriendlyName());
        Assert.True(typeof(List<int>).InheritsOrImplements(typeof(IEnumerable<>)));
        var text = new SceneObject("text").Add<Text>();
        var set = ReflectionExtensions.ResolvePublicPropertyPath(text, PathResolveOperation.SetValue, "Object.Name");
        ReflectionExtensions.InvokeSetOperation(set, text, ["renamed"]);
        Assert.Equal("renamed", ReflectionExtensions.ResolveInstanceMember<string>(text, "Object.Name"));
        // ToList walks the whole path, so an error raised only during enumeration is caught too.
        Assert.Throws<InvalidOperationException>(() => ReflectionExtensions.ResolvePublicPropertyPath(text, PathResolveOperation.GetValue, "Object.Nowhere").ToList());

        var stored = new SerializableType { Type = typeof(Card) };
        Assert.Equal(typeof(Card), stored.Type);
        // A type that can't be found gives null and no exception.
        Assert.Null(new SerializableType { assemblyQualifiedName = "Some.Class, Some.Assembly.Nobody.Loaded" }.Type);
    }
}
