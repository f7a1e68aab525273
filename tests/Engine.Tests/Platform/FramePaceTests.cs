namespace Emberwatch.Engine.Tests.Platform;

public sealed class FramePaceTests
{
    /// <summary>
    /// How long the graphics driver waits after presenting a frame, if asked to: not at all, until the frame is drawn, or until
    /// it is on screen.
    /// </summary>
    public enum Wait { Never, Drawn, Seen }

    /// <summary>A simulated display with vsync: shows one frame per refresh.</summary>
    /// <param name="waiting">Frames that can be queued before presenting blocks. Negative: it never blocks.</param>
    /// <param name="drawing">GPU time per frame, in seconds.</param>
    private sealed class Display(double rate, int waiting = 0, double drawing = 0.0005)
    {
        private readonly Queue<double> _waiting = [];
        private double _last;

        public double Rate { get; set; } = rate;

        public double Drawing { get; set; } = drawing;

        public Wait Wait { get; init; }

        public List<double> Shown { get; } = [];

        public double Take(double handed)
        {
            if (waiting < 0)
            {
                Shown.Add(handed);
                return handed + Drawing;
            }
            _last = Math.Max(Math.Ceiling((handed + Drawing) * Rate), Math.Round(_last * Rate) + 1) / Rate;
            Shown.Add(_last);
            _waiting.Enqueue(_last);
            while (_waiting.Count > waiting)
                handed = Math.Max(handed, _waiting.Dequeue());
            return handed;
        }

        public double Await(double handed, double taken) =>
            Math.Max(taken, Wait == Wait.Seen ? _last : Wait == Wait.Drawn ? handed + Drawing : 0);
    }

    private readonly FramePace _pace = new();
    private readonly Random _random = new(1);
    private double _now, _began;

    [Theory]
    [InlineData(59.94, 59, 59.94), InlineData(60, 60, 60), InlineData(75, 0, 75), InlineData(120, 60, 60), InlineData(144, 144, 72), InlineData(165, 165, 82.5)]
    public void Each_picture_is_seen_for_the_same_time(double rate, int said, double pictures)
    {
        foreach (var (waiting, wait) in new[] { (0, Wait.Never), (1, Wait.Never), (3, Wait.Never), (3, Wait.Drawn), (3, Wait.Seen) })
            foreach (var work in new[] { 0.0001, 0.0005, 0.004 })
            {
                var display = new Display(rate, waiting, drawing: rate < 100 ? 0.005 : 0.0015) { Wait = wait };
                _pace.Begin(said);
                Play(display, 0.02, 5); // the first frames are slow
                Play(display, work, 100);
                Check(display, pictures);
            }
    }

    [Theory]
    [InlineData(60, 75, 75), InlineData(60, 144, 72), InlineData(144, 60, 60), InlineData(75, 50, 50)]
    public void On_another_monitor_they_follow_that_one(double before, double after, double pictures)
    {
        var display = new Display(before);
        _pace.Begin(60); // both monitors report 60 Hz
        Play(display, 0.001, 20);
        display.Rate = after;
        Play(display, 0.001, 60);
        Check(display, pictures);
    }

    /// <summary>
    /// A fast machine has a single frame in flight, even if the driver could queue more. A slow one needs the full queue to have
    /// a frame for every refresh.
    /// </summary>
    [Theory]
    [InlineData(60, 0.004, 0.0005, 1), InlineData(60, 0.004, 0.007, 1), InlineData(75, 0.004, 0.0005, 1), InlineData(60, 0.014, 0.0005, 4), InlineData(60, 0.004, 0.014, 4)]
    public void The_hero_follows_the_finger_as_soon_as_the_machine_can(int rate, double work, double drawing, int turns)
    {
        var display = new Display(rate, waiting: 3, drawing: 0.02) { Wait = Wait.Seen };
        _pace.Begin(rate);
        Play(display, work, 5); // the GPU is busy with something else
        display.Drawing = drawing;
        Play(display, work, 100);
        Check(display, rate);
        Assert.Equal(turns, (display.Shown[^1] - _began) * rate, 0.2);
    }

    /// <summary>
    /// The frame rate also recovers after the GPU was busy for a while. A reported rate of 0 stands for software rendering.
    /// </summary>
    [Theory]
    [InlineData(75, 75), InlineData(0, 60)]
    public void A_display_that_holds_nothing_back_gets_no_more_than_it_says(int said, double pictures)
    {
        var display = new Display(75, waiting: -1, drawing: 0);
        if (said > 0)
            _pace.Begin(said);
        foreach (var work in new[] { 0.002, 0.0002 })
        {
            Play(display, work, 100);
            Assert.Equal(pictures, Rate(Late(display)), 0.8);
            display.Drawing = 0.04;
            Play(display, work, 10);
            display.Drawing = 0;
        }
    }

    /// <summary>A slow GPU gets its frames earlier. After a single long frame, the next ones are on time again.</summary>
    [Fact]
    public void A_slow_card_and_long_frames_lose_no_more_than_they_must()
    {
        var slow = new Display(60, drawing: 0.007);
        _pace.Begin(60);
        Play(slow, 0.002, 60);
        Check(slow, 60);

        var display = new Display(60);
        Play(display, 0.002, 60, longEach: 300);
        Check(display, 60);
    }

    private void Play(Display display, double work, double seconds, int longEach = int.MaxValue)
    {
        var (from, gone) = (_now, 0.0);
        for (var i = 1; _now < from + seconds; i++)
        {
            gone += _pace.Step;
            _began = _now;
            var ready = _now + work * (0.7 + 0.6 * _random.NextDouble()) + (i % longEach == 0 ? 0.03 : 0);
            var handed = Math.Max(ready, _pace.Due) + 0.0003 * _random.NextDouble();
            var taken = display.Take(handed);
            if (_pace.IsAhead(ready))
                taken = display.Await(handed, taken);
            taken += 0.0002 * _random.NextDouble();
            _pace.Taken(ready, handed, taken);
            _now = taken;
        }
        Assert.InRange(gone / (_now - from), 0.99, 1.01);
    }

    private void Check(Display display, double pictures)
    {
        var shown = Late(display);
        Assert.Equal(pictures, Rate(shown), pictures * 0.01);
        var turns = shown.Zip(shown.Skip(1), (one, next) => Math.Round((next - one) * display.Rate));
        Assert.InRange(turns.Count(it => it != Math.Round(display.Rate / pictures)), 0, shown.Count / 100);
    }

    /// <summary>Frames of the last 50 seconds, when the pacing has adapted to the display.</summary>
    private List<double> Late(Display display) => display.Shown.FindAll(it => it > _now - 50);

    private static double Rate(List<double> shown) => (shown.Count - 1) / (shown[^1] - shown[0]);
}
