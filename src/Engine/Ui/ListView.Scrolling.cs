namespace Emberwatch.Engine;

/// <summary>Scroll positions, jumps and snapping.</summary>
public partial class ListView
{
    /// <summary>
    /// With <see cref="SnapsToCells"/>, the list snaps to a cell as soon as it is slower than this (pixels per second).
    /// </summary>
    public const float SnapVelocityThreshold = 300;

    private (float StartPosition, float EndPosition, float ElapsedTime, float Duration, Ease Ease, Action? OnCompleted)? _scrollAnimation;
    private bool _wasPressed, _isMoving, _isSnapped = true;

    /// <summary>Whether the list always stops with a cell in the center.</summary>
    public bool SnapsToCells { get; set; }

    /// <summary>Raised with the index of the entry when the list has snapped to it.</summary>
    public event Action<int>? Snapped;

    /// <summary>Raised when the list starts to move (true) and when it stops (false).</summary>
    public event Action<bool>? MovingChanged;

    /// <summary>Raised when the pointer is pressed on the list or its cells (true) and when it is released (false).</summary>
    public event Action<bool>? PressedChanged;

    public float ScrollPosition
    {
        get => Horizontal ? Offset.X : Offset.Y;
        set => Offset = Horizontal ? Offset with { X = value } : Offset with { Y = value };
    }

    /// <summary>Max. scroll position of a list that doesn't loop.</summary>
    public float MaxScrollPosition => Horizontal ? MaxOffset.X : MaxOffset.Y;

    public float VisibleSize => Horizontal ? Viewport.Width : Viewport.Height;

    /// <summary>Scroll speed in pixels per second. Positive: toward the end of the list.</summary>
    public float ScrollVelocity => Horizontal ? -Velocity.X : Velocity.Y;

    public bool IsJumping => _scrollAnimation is not null;

    /// <summary>Start position of an entry. In a looping list, that of its first occurrence.</summary>
    public float GetPosition(int dataIndex) => GetCellStart(dataIndex);

    /// <summary>Index of the entry at a position, or of the nearest one.</summary>
    public int GetDataIndexAt(float position) => GetDataIndex(GetCellIndexAt(position));

    /// <summary>
    /// Scrolls to an entry. Aligns the point <paramref name="cellPosition"/> of its cell with the point
    /// <paramref name="targetPosition"/> of the visible area. Both range from 0 (start) to 1 (end).
    /// </summary>
    /// <param name="withGap">Whether the gap after the cell counts as part of it.</param>
    /// <param name="seconds">Duration of the animation. 0: jumps immediately.</param>
    public void JumpTo(int dataIndex, float targetPosition = 0, float cellPosition = 0, bool withGap = false, float seconds = 0, Ease ease = Ease.OutQuad, Action? onCompleted = null)
    {
        if (_entryCount == 0)
            return;
        dataIndex = Loops ? dataIndex : Math.Clamp(dataIndex, 0, _entryCount - 1);
        var entry = GetDataIndex(dataIndex);
        var length = _cellStarts[entry + 1] - _cellStarts[entry] - (withGap ? 0 : Gap);
        var target = GetCellStart(dataIndex) + length * cellPosition - VisibleSize * targetPosition;
        if (Loops)
            target += MathF.Round((ScrollPosition - target) / LoopLength) * LoopLength; // scroll to the nearest repetition of the entry
        else
            target = Math.Clamp(target, 0, MaxScrollPosition);
        StopMovement();
        _scrollAnimation = (ScrollPosition, target, 0, seconds, ease, onCompleted);
        if (seconds <= 0)
            AdvanceJump();
    }

    public void StopJump() => _scrollAnimation = null;

    public void SnapToNearestCell()
    {
        if (_entryCount == 0)
            return;
        _isSnapped = true;
        var cellIndex = GetCellIndexAt(ScrollPosition + VisibleSize / 2);
        var entry = GetDataIndex(cellIndex);
        JumpTo(cellIndex, targetPosition: 0.5f, cellPosition: 0.5f, seconds: 0.2f, onCompleted: () => Snapped?.Invoke(entry));
    }

    public override void OnBeginDrag(PointerEvent pointer)
    {
        StopJump();
        base.OnBeginDrag(pointer);
    }

    protected override void OnLateUpdate()
    {
        var isPressed = Input.IsPointerHeld && Pointer.WasPressedOn(Object);
        if (isPressed != _wasPressed)
        {
            _wasPressed = isPressed;
            PressedChanged?.Invoke(isPressed);
        }
        if (_isLoaded && Viewport.Size != _viewportSize)
        {
            ResizeContainer();
            UpdateCells();
        }
        AdvanceJump();
        base.OnLateUpdate();
        var isMoving = IsDragging || IsJumping || IsMoving;
        _isSnapped &= !IsDragging && !IsMoving;
        if (SnapsToCells && !_isSnapped && !isPressed && !IsJumping && (ScrollVelocity != 0 || !IsMoving) && MathF.Abs(ScrollVelocity) < SnapVelocityThreshold)
            SnapToNearestCell();
        if (isMoving == _isMoving)
            return;
        _isMoving = isMoving;
        MovingChanged?.Invoke(isMoving);
    }

    private void AdvanceJump()
    {
        if (_scrollAnimation is not { } jump)
            return;
        jump.ElapsedTime += Time.RealDelta;
        var progress = jump.Duration <= 0 ? 1 : jump.ElapsedTime / jump.Duration;
        _scrollAnimation = progress < 1 ? jump : null;
        ScrollPosition = jump.StartPosition + (jump.EndPosition - jump.StartPosition) * jump.Ease.Evaluate(progress);
        UpdateCells();
        if (progress >= 1)
            jump.OnCompleted?.Invoke();
    }

    /// <summary>Index of the cell at a position. In looping lists, each repetition of an entry has its own cell index.</summary>
    private int GetCellIndexAt(float position)
    {
        if (_entryCount == 0)
            return 0;
        var repetition = Loops ? (int)MathF.Floor((position - PaddingBefore) / LoopLength) : 0;
        position -= repetition * (Loops ? LoopLength : 0);
        var found = Array.BinarySearch(_cellStarts, 0, _entryCount, position);
        return repetition * _entryCount + Math.Clamp(found < 0 ? ~found - 1 : found, 0, _entryCount - 1);
    }

    private int GetDataIndex(int cellIndex) => (cellIndex % _entryCount + _entryCount) % _entryCount;

    private float GetCellStart(int cellIndex)
    {
        if (_entryCount == 0)
            return 0;
        var entry = GetDataIndex(cellIndex);
        return _cellStarts[entry] + (cellIndex - entry) / _entryCount * LoopLength;
    }
}
