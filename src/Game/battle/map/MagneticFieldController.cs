using System.Numerics;

namespace HVT;

/// <summary>
/// Moves the magnetic field along the path behind the hero. Its head moves from node to node, and never back. At every
/// second node it leaves a stationary part behind, so that the hero can't get past.
/// </summary>
public sealed class MagneticFieldController
{
    private const float BehindTheStart = 14;
    private const int LookAhead = 5; // nodes
    private const float Fair = 8; // units; parts of the path farther ahead than this must stay outside the field
    private const float Front = 2.5f; // distance from a part's position to its front edge
    private const float Room = 1.5f; // min. distance between the front edge and the path ahead

    private readonly List<MapNode> _nodes = [];
    private List<MapNode> _way = [];
    private Template _template = null!;
    private SceneObject _parent = null!;
    private MagneticFieldBehaviour? _headObject;
    private float _speed;
    private int _damage;
    private int _currentNodeIndex;
    private int _destinationNodeIndex;

    /// <param name="way">At least two nodes.</param>
    /// <param name="speed">Units per second.</param>
    public void Initialize(List<MapNode> way, SceneObject parent, Template template, float speed, int damage)
    {
        var back = way[0].position - way[1].position;
        _nodes.Add(new MapNode(way[0].position + Util.Toward(back) * BehindTheStart));
        for (var i = 0; i < way.Count; i++)
            _nodes.Add(new MapNode(way[i].position - new Vector2(0, TooHigh(way, i))));
        _way = way;
        (_parent, _template, _speed, _damage) = (parent, template, speed, damage);
        EnsureMovingObjectExist();
    }

    /// <summary>
    /// Returns how far the field has to be lowered at a node. Where the path runs sideways, the horizontal front edge
    /// would otherwise cover the path ahead.
    /// </summary>
    private static float TooHigh(List<MapNode> way, int from)
    {
        var (front, height, length) = (way[from].position.Y + Front, float.MaxValue, 0f);
        for (var i = from + 1; i < way.Count && length < 5 * Fair; i++)
        {
            length += Vector2.Distance(way[i - 1].position, way[i].position);
            if (length > Fair)
                height = Math.Min(height, way[i].position.Y - Room);
        }
        return Math.Max(0, front - height);
    }

    public void EnsureMovingObjectExist()
    {
        if (_headObject.Alive())
            return;
        var head = _headObject = CreateMagneticBehaviour(_nodes[0]);
        head.onMoveEnd += OnHeadMoveEnd;
        head.Speed = _speed;
        head.SetActiveLineObject(true);
        head.SetDirection(_nodes[1].position - _nodes[0].position);
        head.SetTargetPosition(_nodes[0].position);
    }

    /// <summary>Moves toward a node of the path. Does nothing if the field has already come that far.</summary>
    public void StartMove(MapNode destination)
    {
        var index = _way.IndexOf(destination) + 1;
        if (index <= _currentNodeIndex)
            return;
        _destinationNodeIndex = index;
        EnsureMovingObjectExist();
        MoveToNextNode();
    }

    public void MoveToNextNode()
    {
        var (here, ahead, count) = (_nodes[_currentNodeIndex].position, Vector2.Zero, 0);
        while (count < LookAhead && _currentNodeIndex + count + 1 < _nodes.Count)
            ahead += _nodes[_currentNodeIndex + ++count].position - here;
        _headObject!.SetTargetPosition(_nodes[_currentNodeIndex + 1].position);
        _headObject.SetTargetDirection(ahead / count);
        _headObject.Resume();
    }

    public void OnHeadMoveEnd()
    {
        var left = _currentNodeIndex++;
        if (_currentNodeIndex >= _destinationNodeIndex)
        {
            _headObject!.Pause();
            return;
        }
        if (left % 2 == 0)
        {
            var piece = CreateMagneticBehaviour(_nodes[left]);
            piece.SetActiveLineObject(false);
            piece.Pause();
        }
        MoveToNextNode();
    }

    public MagneticFieldBehaviour CreateMagneticBehaviour(MapNode place)
    {
        var piece = ResourceManager.Instantiate(_template, _parent).Get<MagneticFieldBehaviour>()!;
        piece.Damage = _damage;
        piece.Object.Position = place.position;
        return piece;
    }
}
