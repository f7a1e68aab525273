using System.Numerics;

namespace Emberwatch.Engine.Tests.Physics;

/// <summary>Starts each test with an empty physics world and adds bodies, walls and triggers to it.</summary>
public abstract class PhysicsTestBase
{
    protected PhysicsTestBase() => HeadlessHost.Reset();

    protected static Body AddBody(float x, float y, float radius = 0.4f, string name = "actor", string layer = "Default")
    {
        var it = new SceneObject(name) { LocalPosition = new Vector2(x, y), Layer = Layers.GetIndex(layer) };
        it.Add(new CircleCollider { Radius = radius });
        return it.Add<Body>();
    }

    protected static SceneObject AddWall(float x, float y, float width, float height)
    {
        var it = new SceneObject("wall") { LocalPosition = new Vector2(x, y), Tag = "wall", Layer = Layers.GetIndex("Wall") };
        it.Add(new BoxCollider { Size = new Vector2(width, height) });
        return it;
    }

    /// <summary>Rows from top to bottom; '#' is a solid cell. The lower left cell is (0, 0).</summary>
    protected static TileCollider AddTiles(params string[] rows)
    {
        var solid = rows.Reverse().SelectMany(row => row.Select(cell => cell == '#')).ToArray();
        var it = new SceneObject("tiles") { Tag = "wall", Layer = Layers.GetIndex("Wall") };
        var tiles = it.Add<TileCollider>();
        tiles.SetCells(new Cell(0, 0), rows[0].Length, rows.Length, solid, Vector2.One);
        return tiles;
    }

    protected static ContactRecorder AddTrigger(float x, float y, float radius, string name = "trigger")
    {
        var it = new SceneObject(name) { LocalPosition = new Vector2(x, y) };
        it.Add(new CircleCollider { Radius = radius, IsTrigger = true });
        return it.Add<ContactRecorder>();
    }

    /// <summary>Runs frames of exactly one physics step each.</summary>
    protected static void Step(int count = 1)
    {
        for (; count > 0; count--)
            GameLoop.RunFrame(Time.PhysicsStep);
    }

    /// <summary>Records contacts: "+name" when one begins, "-name" when it ends.</summary>
    protected sealed class ContactRecorder : Component, IContactListener
    {
        private readonly List<string> _contacts = [];

        public Action<Collider>? OnBegin, OnEnd;

        /// <summary>The contacts since this property was last read.</summary>
        public string NewContacts
        {
            get
            {
                var text = string.Join(' ', _contacts);
                _contacts.Clear();
                return text;
            }
        }

        public void OnContactBegin(Collider other)
        {
            _contacts.Add("+" + other.Object.Name);
            OnBegin?.Invoke(other);
        }

        public void OnContactEnd(Collider other)
        {
            _contacts.Add("-" + other.Object.Name);
            OnEnd?.Invoke(other);
        }
    }
}
