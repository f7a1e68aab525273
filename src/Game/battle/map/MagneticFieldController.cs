using System.Numerics;

namespace HVT;

/// <summary>
/// Moves the magnetic field along the path behind the hero. The head of the field moves from node to node, and never back.
/// At every second node, a stationary part stays behind, so that the hero can't return to the area behind the head.
/// </summary>
public sealed class MagneticFieldController
{
    private const float InitialDistanceToPath = 14;
    private const int LookAheadNodeCount = 5;
    private const float MaxCoveredPathLength = 8; // length of the path ahead that the magnetic field may cover, in units
    private const float FrontOffset = 2.5f; // distance from the magnetic field's position to its front edge, in units
    private const float MinDistanceToPath = 1.5f; // min. distance between the magnetic field's front edge and the path ahead, in units

    private readonly List<MapNode> _nodes = [];
    private List<MapNode> _path = [];
    private Template _template = null!;
    private SceneObject _parent = null!;
    private MagneticFieldBehaviour? _headObject;
    private float _speed;
    private int _damage;
    private int _currentNodeIndex;
    private int _destinationNodeIndex;

    /// <param name="path">At least two nodes.</param>
    /// <param name="speed">Units per second.</param>
    public void Initialize(List<MapNode> path, SceneObject parent, Template template, float speed, int damage)
    {
        var backward = path[0].position - path[1].position;
        _nodes.Add(new MapNode(path[0].position + Util.NormalizeOrZero(backward) * InitialDistanceToPath));
        for (var i = 0; i < path.Count; i++)
            _nodes.Add(new MapNode(path[i].position - new Vector2(0, GetDownwardOffset(path, i))));
        _path = path;
        (_parent, _template, _speed, _damage) = (parent, template, speed, damage);
        EnsureMovingObjectExist();
    }

    /// <summary>
    /// Returns how far the magnetic field has to be lowered at a node. Where the path runs sideways, the field's horizontal
    /// front edge would otherwise cover the path ahead.
    /// </summary>
    private static float GetDownwardOffset(List<MapNode> path, int from)
    {
        var (front, maxFront, pathLength) = (path[from].position.Y + FrontOffset, float.MaxValue, 0f);
        for (var i = from + 1; i < path.Count && pathLength < 5 * MaxCoveredPathLength; i++)
        {
            pathLength += Vector2.Distance(path[i - 1].position, path[i].position);
            if (pathLength > MaxCoveredPathLength)
                maxFront = Math.Min(maxFront, path[i].position.Y - MinDistanceToPath);
        }
        return Math.Max(0, front - maxFront);
    }

    public void EnsureMovingObjectExist()
    {
        if (_headObject.IsAlive())
            return;
        var head = _headObject = CreateMagneticBehaviour(_nodes[0]);
        head.onMoveEnd += OnHeadMoveEnd;
        head.Speed = _speed;
        head.SetActiveLineObject(true);
        head.SetDirection(_nodes[1].position - _nodes[0].position);
        head.SetTargetPosition(_nodes[0].position);
    }

    /// <summary>Lets the magnetic field advance to a node of the path. Does nothing if the field has already reached the node.</summary>
    public void StartMove(MapNode destination)
    {
        var index = _path.IndexOf(destination) + 1;
        if (index <= _currentNodeIndex)
            return;
        _destinationNodeIndex = index;
        EnsureMovingObjectExist();
        MoveToNextNode();
    }

    public void MoveToNextNode()
    {
        var (position, ahead, count) = (_nodes[_currentNodeIndex].position, Vector2.Zero, 0);
        while (count < LookAheadNodeCount && _currentNodeIndex + count + 1 < _nodes.Count)
            ahead += _nodes[_currentNodeIndex + ++count].position - position;
        _headObject!.SetTargetPosition(_nodes[_currentNodeIndex + 1].position);
        _headObject.SetTargetDirection(ahead / count);
        _headObject.Resume();
    }

    public void OnHeadMoveEnd()
    {
        var previousNodeIndex = _currentNodeIndex++;
        if (_currentNodeIndex >= _destinationNodeIndex)
        {
            _headObject!.Pause();
            return;
        }
        if (previousNodeIndex % 2 == 0)
        {
            var part = CreateMagneticBehaviour(_nodes[previousNodeIndex]);
            part.SetActiveLineObject(false);
            part.Pause();
        }
        MoveToNextNode();
    }

    public MagneticFieldBehaviour CreateMagneticBehaviour(MapNode node)
    {
        var part = ResourceManager.Instantiate(_template, _parent).Get<MagneticFieldBehaviour>()!;
        part.Damage = _damage;
        part.Object.Position = node.position;
        return part;
    }
}
