namespace Emberwatch.Engine;

/// <summary>Positions in a list, jumps to them, and coming to rest on one of them.</summary>
public partial class ListView
{
    private (float From, float To, float Time, float Seconds, Ease Ease, Action? Then)? _jump;
    private bool _wasDown, _moves, _settled = true;

    /// <summary>Comes to rest with a cell at the snap place.</summary>
    public bool Snaps { get; set; }

    /// <summary>Slower than so many pixels a second it looks for a cell to rest on.</summary>
    public float SnapVelocity { get; set; } = 300;

    /// <summary>The place in the window, 0 its start and 1 its end, where the cell to rest on is looked for.</summary>
    public float SnapWatch { get; set; } = 0.5f;

    /// <summary>Where in the window, and with which of its own points, the cell comes to rest.</summary>
    public float SnapPlace { get; set; } = 0.5f;

    /// <inheritdoc cref="SnapPlace"/>
    public float SnapCell { get; set; } = 0.5f;

    public float SnapSeconds { get; set; } = 0.2f;

    /// <summary>It came to rest on this entry.</summary>
    public event Action<int>? Snapped;

    /// <summary>It began to move, or stands.</summary>
    public event Action<bool>? Moves;

    /// <summary>A finger came down on the list or one of its cells, or was lifted from it.</summary>
    public event Action<bool>? Touched;

    public float ScrollPosition
    {
        get => Horizontal ? Offset.X : Offset.Y;
        set => Offset = Horizontal ? Offset with { X = value } : Offset with { Y = value };
    }

    /// <summary>The largest position of a list that does not loop.</summary>
    public float ScrollSize => Horizontal ? Range.X : Range.Y;

    public float VisibleSize => Horizontal ? Viewport.Width : Viewport.Height;

    /// <summary>Pixels a second, positive towards the end of the list.</summary>
    public float LinearVelocity => Horizontal ? -Velocity.X : Velocity.Y;

    public bool IsJumping => _jump is not null;

    /// <summary>Where an entry's cell begins, in the first round of a looping list.</summary>
    public float PositionOf(int dataIndex) => StartOf(dataIndex);

    /// <summary>The entry whose cell lies at a position, or is nearest to it.</summary>
    public int DataIndexAt(float position) => DataIndexOf(Slot(position));

    /// <summary>Brings a point of a cell to a point of the window; both count from 0, the start, to 1, the end.</summary>
    /// <param name="withGap">The gap behind the cell belongs to it.</param>
    /// <param name="seconds">0 jumps at once.</param>
    public void JumpTo(int dataIndex, float place = 0, float cell = 0, bool withGap = false, float seconds = 0, Ease ease = Ease.OutQuad, Action? then = null)
    {
        if (_count == 0)
            return;
        dataIndex = Loops ? dataIndex : Math.Clamp(dataIndex, 0, _count - 1);
        var entry = DataIndexOf(dataIndex);
        var length = _starts[entry + 1] - _starts[entry] - (withGap ? 0 : Gap);
        var target = StartOf(dataIndex) + length * cell - VisibleSize * place;
        if (Loops)
            target += MathF.Round((ScrollPosition - target) / Round) * Round; // the nearest of its places
        else
            target = Math.Clamp(target, 0, ScrollSize);
        StopMovement();
        _jump = (ScrollPosition, target, 0, seconds, ease, then);
        if (seconds <= 0)
            Advance();
    }

    public void StopJump() => _jump = null;

    /// <summary>Comes to rest on the cell at the snap place now.</summary>
    public void Snap()
    {
        if (_count == 0)
            return;
        _settled = true;
        var slot = Slot(ScrollPosition + VisibleSize * Math.Clamp(SnapWatch, 0, 1));
        var entry = DataIndexOf(slot);
        JumpTo(slot, SnapPlace, SnapCell, seconds: SnapSeconds, then: () => Snapped?.Invoke(entry));
    }

    public override void OnBeginDrag(PointerEvent touch)
    {
        StopJump();
        base.OnBeginDrag(touch);
    }

    protected override void OnLateUpdate()
    {
        var down = Input.PointerHeld && Pointer.IsOn(Object);
        if (down != _wasDown)
        {
            _wasDown = down;
            Touched?.Invoke(down);
        }
        if (_loaded && Viewport.Size != _window)
        {
            Stretch();
            ShowCells();
        }
        Advance();
        base.OnLateUpdate();
        var moves = IsHeld || IsJumping || Runs;
        _settled &= !IsHeld && !Runs;
        if (Snaps && !_settled && !down && !IsJumping && (LinearVelocity != 0 || !Runs) && MathF.Abs(LinearVelocity) < SnapVelocity)
            Snap();
        if (moves == _moves)
            return;
        _moves = moves;
        Moves?.Invoke(moves);
    }

    private void Advance()
    {
        if (_jump is not { } jump)
            return;
        jump.Time += Time.RealDelta;
        var share = jump.Seconds <= 0 ? 1 : jump.Time / jump.Seconds;
        _jump = share < 1 ? jump : null;
        ScrollPosition = jump.From + (jump.To - jump.From) * jump.Ease.At(share);
        ShowCells();
        if (share >= 1)
            jump.Then?.Invoke();
    }

    /// <summary>Number of the cell at a position, counted through all rounds of a looping list.</summary>
    private int Slot(float position)
    {
        if (_count == 0)
            return 0;
        var round = Loops ? (int)MathF.Floor((position - Before) / Round) : 0;
        position -= round * (Loops ? Round : 0);
        var found = Array.BinarySearch(_starts, 0, _count, position);
        return round * _count + Math.Clamp(found < 0 ? ~found - 1 : found, 0, _count - 1);
    }

    private int DataIndexOf(int slot) => (slot % _count + _count) % _count;

    private float StartOf(int slot)
    {
        if (_count == 0)
            return 0;
        var entry = DataIndexOf(slot);
        return _starts[entry] + (slot - entry) / _count * Round;
    }
}
