using System.Numerics;

namespace HVT;

/// <summary>
/// Leads the Gloom along the way behind the hero. Its head goes from node to node and leaves a piece of itself on every
/// second one, so that nobody slips back past it. It never turns round.
/// </summary>
public sealed class MagneticFieldController
{
    private const float BehindTheStart = 14;
    private const int LookAhead = 5; // nodes

    private readonly List<MapNode> _nodes = [];
    private Template _template = null!;
    private SceneObject _parent = null!;
    private MagneticFieldBehaviour? _headObject;
    private float _speed;
    private int _damage;
    private int _currentNodeIndex;
    private int _destinationNodeIndex;

    /// <param name="way">At least two nodes.</param>
    /// <param name="speed">Units a second.</param>
    public void Initialize(List<MapNode> way, SceneObject parent, Template template, float speed, int damage)
    {
        var back = way[0].position - way[1].position;
        _nodes.Add(new MapNode(way[0].position + (back.Length() > 1e-5f ? Vector2.Normalize(back) * BehindTheStart : Vector2.Zero)));
        _nodes.AddRange(way);
        (_parent, _template, _speed, _damage) = (parent, template, speed, damage);
        EnsureMovingObjectExist();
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

    /// <summary>Nowhere if it has come that far already.</summary>
    public void StartMove(MapNode destination)
    {
        var index = _nodes.IndexOf(destination);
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
