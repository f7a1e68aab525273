namespace Emberwatch.Engine;

/// <summary>
/// When a picture is handed to the display, and how far the game goes on with it. Each is seen for one turn of the display,
/// or for several where that is quick; else some would be seen longer than others: 60 a second on 60 and 120 Hz, 75 on 75,
/// 72 on 144. What a display says of itself isn't always what it does: its turn is taken from pictures that don't wait.
/// It knows no window; all times are seconds of one clock.
/// </summary>
internal sealed class FramePace
{
    private const double Slowest = 1 / 59.0; // never fewer pictures a second, if the display can
    private const double Quickest = 1 / 600.0; // no display is quicker: this one holds nothing back
    private const int Enough = 8; // pictures that tell its turn
    private const int Steady = 30; // pictures in time, after which the next will be too
    private const int Pause = 900; // pictures, after we have waited in vain or missed turns
    private const double Early = 0.003; // seconds; most cards need no longer
    private const double FirstTrust = 0.1; // seconds; so soon after, nobody has miscounted

    private readonly List<double> _seen = new(Enough);
    private int _wanted, _looks; // so many pictures don't wait
    private int _inTime; // so many in a row; below 0 we are in the pause
    private bool _isFull; // the driver keeps whatever it can since we last looked
    private bool _waited;
    private double _said; // its turn, as it says itself; 0: there is none to wait for
    private double _turn, _beat; // of the display, and from picture to picture
    private double _early = Early; // before the display's turn, for the card has yet to draw
    private double _due, _taken, _owed, _late;

    /// <summary>When the display was last seen to begin a turn, when we look again, and how long that is put off.</summary>
    private double _seenAt, _again = double.PositiveInfinity, _trust;

    public FramePace()
    {
        Keep(1 / 60.0);
        Step = _beat;
    }

    /// <summary>When the next picture is to be handed over.</summary>
    public double Due => IsLooking ? 0 : _due;

    /// <summary>
    /// Whether to wait until this picture is seen. Drivers take up to three before they hold us back, and each is seen for a turn of
    /// the display: the hero would follow the finger that much later. Who is slow needs them, to miss no turn; and where each is seen
    /// for several, none is left waiting.
    /// </summary>
    public bool IsAhead(double ready) => ready < Due && _turn == _beat && _inTime >= Steady;

    /// <summary>Seconds that the game goes on.</summary>
    public double Step { get; private set; }

    private bool IsLooking => _looks > 0;

    /// <summary>The window is on another display. Without a call none is waited for: 60 pictures a second.</summary>
    /// <param name="rate">What it says of itself; believed until pictures tell otherwise.</param>
    public void Begin(int rate)
    {
        _said = 1.0 / (rate is >= 30 and <= 600 ? rate : 60);
        Keep(_said);
        _trust = FirstTrust;
        Look(Enough);
    }

    /// <param name="ready">The game has done its part of the picture.</param>
    /// <param name="handed">It was handed over.</param>
    /// <param name="taken">The display lets go of us.</param>
    public void Taken(double ready, double handed, double taken)
    {
        var (passed, looked) = (taken - _taken, IsLooking);
        var isHeld = _said > 0 && !looked && taken - handed > _early / 4;
        _inTime = ready < Due ? _inTime + 1 : Math.Min(_inTime, 0);
        if (ready > _due && !looked && _turn == _beat && _early > Early)
            _early -= 0.000002; // the game needs the time itself, and the card may be quicker by now
        if (looked)
            Learn(passed, idle: taken - ready, taken);
        else if (_isFull && _inTime == Steady + 1) // the first that we have waited for: until those before it were seen too, or in vain
            (_isFull, _inTime) = passed > 1.5 * _beat ? (false, _inTime) : (true, -Pause);
        else if (_said > 0 && handed - _due < 0.001)
            Compare(passed);

        // Who isn't held back counts the display's turns by himself.
        var next = taken - _early + _beat;
        _due = looked || isHeld ? next : _due + Math.Max(_beat, Math.Round((next - _due) / _turn) * _turn);
        if (isHeld)
            _seenAt = taken;
        if (isHeld && _beat < Slowest)
            _again = taken + _trust;
        else if (!looked && taken > _again)
            Look(_beat < Slowest ? 1 : Enough); // it may keep pictures waiting, and hold back only who hands over many; or all was slow before
        // Measured to the microsecond, even motion would tremble. What is left over is made good little by little.
        _owed += passed;
        Step = Math.Abs(_owed - _beat) < 0.003 ? _beat + (_owed - _beat) * 0.05 : _owed;
        _owed -= Step;
        _taken = taken;
    }

    private void Look(int turns)
    {
        _seen.Clear();
        (_wanted, _looks, _waited, _late) = (turns, 12 + 6 * turns, false, 0);
        (_isFull, _inTime) = (true, 0);
    }

    private void Learn(double passed, double idle, double taken)
    {
        // It waited for the display, as the one before. A long one may have missed a turn.
        var waited = passed > Quickest && idle > passed * (passed > Slowest ? 0.5 : 0.2);
        var isTurn = waited && _waited;
        _waited = waited;
        if (isTurn)
            _seen.Add(passed);
        if (--_looks > 0 && _seen.Count < _wanted)
            return;
        _looks = 0;
        _seen.Sort();
        if (_seen.Count == Enough)
        {
            Keep(_seen.Where(it => it < _seen[Enough / 4] * 1.25).Average());
            _trust = FirstTrust;
        }
        else if (isTurn && Math.Abs(passed / _turn - 1) > 0.05)
            Look(Enough); // not what we took it for
        else if (!isTurn && _beat > Slowest)
            Keep(_said); // what was slow has passed, and nothing holds us back
        if (isTurn)
        {
            var turns = (taken - _seenAt) / _turn; // the more there were, the more exact
            if (turns > 0.5 && Math.Abs(turns - Math.Round(turns)) < 0.25)
                Keep((taken - _seenAt) / Math.Round(turns));
            _seenAt = taken;
        }
        _trust = Math.Min(_trust * 2, 60);
        _again = taken + _trust;
    }

    private void Keep(double turn)
    {
        (_turn, _beat) = (turn, turn * Math.Max(1, Math.Floor(Slowest / turn)));
        _early = Math.Min(_early, turn * 0.7); // still before its turn, and not before the one before
    }

    /// <summary>Handed over in time, but not taken in time: the display is another one, or the card needs longer than thought.</summary>
    private void Compare(double passed)
    {
        _late += (passed / _beat - 1 - _late) * 0.05;
        if (Math.Abs(_late) < 0.05)
            return;
        _early += 0.002;
        Look(Enough);
        if (_early > _turn * 0.6)
            _inTime = -Pause;
    }
}
