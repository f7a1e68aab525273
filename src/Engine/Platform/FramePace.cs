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
    private const int Looks = 32, Patience = 120; // pictures until its turn is known, or given up
    private const int Asks = 12; // pictures that some displays keep waiting, and a few more

    private readonly List<double> _seen = new(Looks);
    private int _looked = Patience, _asked;
    private double _said = 1 / 60.0, _turn = 1 / 60.0, _beat = 1 / 60.0; // from picture to picture
    private double _early = 0.003; // before the display's turn, for the card has yet to draw
    private double _due, _taken, _owed, _late;

    /// <summary>When the display last held a picture back, and how long we go on by our own clock from there.</summary>
    private double _held, _trust = double.PositiveInfinity;

    /// <summary>When the next picture is to be handed over.</summary>
    public double Due => IsLooking || IsAsking ? 0 : _due;

    /// <summary>Seconds that the game goes on.</summary>
    public double Step { get; private set; } = 1 / 60.0;

    private bool IsLooking => _looked < Patience;

    /// <summary>Who keeps pictures waiting holds nobody back, until there are too many: so now and then some come at once.</summary>
    private bool IsAsking => _taken - _held > _trust;

    /// <summary>The window is on another display. Without a call none is waited for: 60 pictures a second.</summary>
    /// <param name="rate">What it says of itself; believed only where it holds nothing back.</param>
    public void Look(int rate)
    {
        _said = 1.0 / (rate is >= 30 and <= 600 ? rate : 60);
        Look();
    }

    /// <param name="ready">The game has done its part of the picture.</param>
    /// <param name="handed">It was handed over.</param>
    /// <param name="taken">The display lets go of us.</param>
    public void Taken(double ready, double handed, double taken)
    {
        var (passed, waited) = (taken - _taken, Due > 0);
        var isHeld = taken - (waited ? handed : ready) > _early / 4;
        if (IsLooking)
            Learn(passed, idle: taken - ready);
        else if (IsAsking)
            Ask(isHeld, taken);
        else if (handed - _due < 0.001)
            Compare(passed);
        if (isHeld)
            _held = taken;

        // Who isn't held back counts the display's turns by himself.
        var next = taken - _early + _beat;
        _due = isHeld || !waited ? next : _due + Math.Max(_beat, Math.Round((next - _due) / _turn) * _turn);
        // Measured to the microsecond, even motion would tremble. What is left over is made good little by little.
        _owed += passed;
        Step = Math.Abs(_owed - _beat) < 0.003 ? _beat + (_owed - _beat) * 0.05 : _owed;
        _owed -= Step;
        _taken = taken;
    }

    private void Look()
    {
        _seen.Clear();
        (_looked, _late) = (0, 0);
    }

    private void Learn(double passed, double idle)
    {
        // Half of it spent waiting: this was a single turn. Otherwise it may be two, which is as good while it isn't long.
        if (passed > Quickest && idle > passed * (passed > Slowest ? 0.5 : 0.2))
            _seen.Add(passed);
        if (++_looked < Patience && _seen.Count < Looks)
            return;
        _looked = Patience;
        _seen.Sort();
        var usual = _seen.Count < Looks ? _said : _seen[Looks / 2];
        Keep(_seen.Where(it => Math.Abs(it - usual) < usual * 0.05).DefaultIfEmpty(usual).Average());
        _trust = 1;
    }

    private void Ask(bool isHeld, double taken)
    {
        if (!isHeld && ++_asked < Asks)
            return;
        var turn = (taken - _held) / Math.Round((taken - _held) / _turn); // the longer ago, the more exact
        if (isHeld && Math.Abs(turn / _turn - 1) < 0.003)
            Keep(turn);
        (_held, _asked, _trust) = (taken, 0, Math.Min(_trust * 2, 60));
    }

    private void Keep(double turn) => (_turn, _beat) = (turn, turn * Math.Max(1, Math.Floor(Slowest / turn)));

    /// <summary>Handed over in time, but not taken in time: the display is another one, or the card needs longer than thought.</summary>
    private void Compare(double passed)
    {
        _late += (passed / _beat - 1 - _late) * 0.05;
        if (Math.Abs(_late) < 0.05)
            return;
        _early = Math.Min(_early + 0.002, _beat * 0.7);
        Look();
    }
}
