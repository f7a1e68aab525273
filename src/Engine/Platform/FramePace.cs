namespace Emberwatch.Engine;

/// <summary>
/// Frame pacing: decides when to present a frame, and by how much game time advances. Each frame is shown for the same number
/// of refreshes, so that motion is even: 60 FPS on a 60 or 120 Hz display, 75 on 75 Hz, 72 on 144 Hz.
/// The refresh rate that a display reports may be wrong, so it is measured: some frames are presented as early as possible, and
/// the time between two of them that vsync has blocked is the refresh interval. All times are in seconds, of the same clock.
/// </summary>
internal sealed class FramePace
{
    private const double Slowest = 1 / 59.0; // longest frame interval: at least 59 FPS, if the display supports it
    private const double Quickest = 1 / 600.0; // shortest refresh interval of any display; shorter frames weren't blocked by vsync
    private const int Enough = 8; // samples needed to measure the refresh interval
    private const int Steady = 30; // consecutive frames that must be ready in time before the game waits for the display
    private const int Pause = 900; // frames until the game tries again to wait for the display, after that had no effect or made frames late
    private const double Early = 0.003; // seconds between presenting a frame and the refresh, enough for most GPUs to draw it
    private const double FirstTrust = 0.1; // first delay between measurements, in seconds; short enough to count the refreshes in between

    private readonly List<double> _seen = new(Enough);
    private int _wanted, _looks; // samples needed for the current measurement, and frames left to take them
    private int _inTime; // consecutive frames ready in time; negative while waiting is paused
    private bool _isFull; // whether the driver's frame queue is full; each measurement fills it
    private bool _waited;
    private double _said; // refresh interval as reported by the display; 0 if there is no vsync
    private double _turn, _beat; // refresh interval, and frame interval (a multiple of it)
    private double _early = Early; // frames are presented this long before the refresh, so that the GPU can draw them
    private double _due, _taken, _owed, _late;

    /// <summary>Time of the last observed refresh, time of the next measurement, and delay between measurements.</summary>
    private double _seenAt, _again = double.PositiveInfinity, _trust;

    public FramePace()
    {
        Keep(1 / 60.0);
        Step = _beat;
    }

    /// <summary>Time to present the next frame. 0 (immediately) during a measurement.</summary>
    public double Due => IsLooking ? 0 : _due;

    /// <summary>
    /// Whether to wait until this frame is on screen. Without waiting, the driver queues up to three frames, and each adds one
    /// refresh of input latency. A slow game doesn't wait, because it needs the queue to avoid missed refreshes. If frames are
    /// shown for several refreshes each, the queue is empty anyway.
    /// </summary>
    public bool IsAhead(double ready) => ready < Due && _turn == _beat && _inTime >= Steady;

    /// <summary>Seconds by which game time advances in the next frame.</summary>
    public double Step { get; private set; }

    private bool IsLooking => _looks > 0;

    /// <summary>
    /// Starts to measure the refresh rate. Call it whenever the window is on another display. Without any call, the game runs at
    /// 60 FPS and doesn't wait for vsync.
    /// </summary>
    /// <param name="rate">Refresh rate reported by the display, in Hz. Used until the measurement is complete.</param>
    public void Begin(int rate)
    {
        _said = 1.0 / (rate is >= 30 and <= 600 ? rate : 60);
        Keep(_said);
        _trust = FirstTrust;
        Look(Enough);
    }

    /// <param name="ready">Time at which the game had finished the frame.</param>
    /// <param name="handed">Time at which the buffer swap was called.</param>
    /// <param name="taken">Time at which the swap returned. With vsync, this is the time of a refresh.</param>
    public void Taken(double ready, double handed, double taken)
    {
        var (passed, looked) = (taken - _taken, IsLooking);
        var isHeld = _said > 0 && !looked && taken - handed > _early / 4;
        _inTime = ready < Due ? _inTime + 1 : Math.Min(_inTime, 0);
        if (ready > _due && !looked && _turn == _beat && _early > Early)
            _early -= 0.000002; // the game itself was late, not the GPU: slowly reduce the time reserved for the GPU
        if (looked)
            Learn(passed, idle: taken - ready, taken);
        else if (_isFull && _inTime == Steady + 1)
            // The first frame that waited for the display. This empties the driver's queue, which takes longer than one frame.
            // If it didn't take longer, waiting has no effect with this driver.
            (_isFull, _inTime) = passed > 1.5 * _beat ? (false, _inTime) : (true, -Pause);
        else if (_said > 0 && handed - _due < 0.001)
            Compare(passed);

        // If vsync hasn't blocked, calculate the next refresh from the previous one.
        var next = taken - _early + _beat;
        _due = looked || isHeld ? next : _due + Math.Max(_beat, Math.Round((next - _due) / _turn) * _turn);
        if (isHeld)
            _seenAt = taken;
        if (isHeld && _beat < Slowest)
            _again = taken + _trust;
        else if (!looked && taken > _again)
            // Measure again, because vsync hasn't blocked for a while. Either the driver queues frames and only blocks when the
            // queue is full, or slow frames have disturbed the last measurement.
            Look(_beat < Slowest ? 1 : Enough);
        // Advance by the frame interval. The measured time varies a little, which would make motion jitter; the difference is
        // corrected gradually.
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
        // The time between two frames is a refresh interval if vsync has blocked both. A slow frame may have missed a refresh,
        // so it only counts as blocked if it spent at least half of its time waiting.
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
            Look(Enough); // the refresh interval has changed: measure it anew
        else if (!isTurn && _beat > Slowest)
            Keep(_said); // vsync doesn't block at this low rate: return to the one that the display reports
        if (isTurn)
        {
            var turns = (taken - _seenAt) / _turn; // refreshes since the last observed one; the more there are, the more exact the result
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
        _early = Math.Min(_early, turn * 0.7); // must stay shorter than a refresh interval
    }

    /// <summary>
    /// Checks whether frames that were presented in time are shown late. In that case, the refresh interval has changed or the
    /// GPU needs more time.
    /// </summary>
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
