namespace Emberwatch.Engine.Tests.Platform;

public sealed class FramePacerTests
{
    /// <summary>
    /// How long the graphics driver waits after presenting a frame, if asked to: not at all, until the frame is drawn, or until
    /// it is on screen.
    /// </summary>
    public enum DriverWait { Never, FrameDrawn, FrameShown }

    /// <summary>A simulated display with vsync: shows one frame per refresh.</summary>
    /// <param name="queueLength">Frames that can be queued before presenting blocks. Negative: it never blocks.</param>
    /// <param name="gpuTime">GPU time per frame, in seconds.</param>
    private sealed class SimulatedDisplay(double refreshRate, int queueLength = 0, double gpuTime = 0.0005)
    {
        private readonly Queue<double> _queue = [];
        private double _lastShownTime;

        public double RefreshRate { get; set; } = refreshRate;

        public double GpuTime { get; set; } = gpuTime;

        public DriverWait Wait { get; init; }

        public List<double> ShownTimes { get; } = [];

        public double Present(double presentedAt)
        {
            if (queueLength < 0)
            {
                ShownTimes.Add(presentedAt);
                return presentedAt + GpuTime;
            }
            _lastShownTime = Math.Max(Math.Ceiling((presentedAt + GpuTime) * RefreshRate), Math.Round(_lastShownTime * RefreshRate) + 1) / RefreshRate;
            ShownTimes.Add(_lastShownTime);
            _queue.Enqueue(_lastShownTime);
            while (_queue.Count > queueLength)
                presentedAt = Math.Max(presentedAt, _queue.Dequeue());
            return presentedAt;
        }

        public double WaitForDriver(double presentedAt, double returnedAt) =>
            Math.Max(returnedAt, Wait == DriverWait.FrameShown ? _lastShownTime : Wait == DriverWait.FrameDrawn ? presentedAt + GpuTime : 0);
    }

    private readonly FramePacer _pace = new();
    private readonly Random _random = new(1);
    private double _now, _frameStart;

    [Theory]
    [InlineData(59.94, 59, 59.94), InlineData(60, 60, 60), InlineData(75, 0, 75), InlineData(120, 60, 60), InlineData(144, 144, 72), InlineData(165, 165, 82.5)]
    public void Each_frame_is_shown_for_the_same_time(double rate, int reportedRate, double frameRate)
    {
        foreach (var (waiting, wait) in new[] { (0, DriverWait.Never), (1, DriverWait.Never), (3, DriverWait.Never), (3, DriverWait.FrameDrawn), (3, DriverWait.FrameShown) })
            foreach (var work in new[] { 0.0001, 0.0005, 0.004 })
            {
                var display = new SimulatedDisplay(rate, waiting, gpuTime: rate < 100 ? 0.005 : 0.0015) { Wait = wait };
                _pace.SetDisplay(reportedRate);
                Simulate(display, 0.02, 5); // the first frames are slow
                Simulate(display, work, 100);
                AssertFrameRate(display, frameRate);
            }
    }

    [Theory]
    [InlineData(60, 75, 75), InlineData(60, 144, 72), InlineData(144, 60, 60), InlineData(75, 50, 50)]
    public void After_a_change_of_monitor_frames_follow_the_new_refresh_rate(double before, double after, double frameRate)
    {
        var display = new SimulatedDisplay(before);
        _pace.SetDisplay(60); // both monitors report 60 Hz
        Simulate(display, 0.001, 20);
        display.RefreshRate = after;
        Simulate(display, 0.001, 60);
        AssertFrameRate(display, frameRate);
    }

    /// <summary>
    /// A fast machine has a single frame in flight, even if the driver could queue more. A slow one needs the full queue to have
    /// a frame for every refresh.
    /// </summary>
    [Theory]
    [InlineData(60, 0.004, 0.0005, 1), InlineData(60, 0.004, 0.007, 1), InlineData(75, 0.004, 0.0005, 1), InlineData(60, 0.014, 0.0005, 4), InlineData(60, 0.004, 0.014, 4)]
    public void Input_latency_is_as_low_as_the_machine_allows(int rate, double work, double drawing, int latencyInRefreshes)
    {
        var display = new SimulatedDisplay(rate, queueLength: 3, gpuTime: 0.02) { Wait = DriverWait.FrameShown };
        _pace.SetDisplay(rate);
        Simulate(display, work, 5); // the GPU is busy with something else
        display.GpuTime = drawing;
        Simulate(display, work, 100);
        AssertFrameRate(display, rate);
        Assert.Equal(latencyInRefreshes, (display.ShownTimes[^1] - _frameStart) * rate, 0.2);
    }

    /// <summary>
    /// The frame rate also recovers after the GPU was busy for a while. A reported rate of 0 stands for software rendering.
    /// </summary>
    [Theory]
    [InlineData(75, 75), InlineData(0, 60)]
    public void Without_vsync_the_frame_rate_is_limited_to_the_reported_refresh_rate(int reportedRate, double frameRate)
    {
        var display = new SimulatedDisplay(75, queueLength: -1, gpuTime: 0);
        if (reportedRate > 0)
            _pace.SetDisplay(reportedRate);
        foreach (var work in new[] { 0.002, 0.0002 })
        {
            Simulate(display, work, 100);
            Assert.Equal(frameRate, GetFrameRate(GetRecentFrames(display)), 0.8);
            display.GpuTime = 0.04;
            Simulate(display, work, 10);
            display.GpuTime = 0;
        }
    }

    /// <summary>A slow GPU gets its frames earlier. After a single long frame, the next ones are on time again.</summary>
    [Fact]
    public void A_slow_GPU_and_long_frames_miss_as_few_refreshes_as_possible()
    {
        var slow = new SimulatedDisplay(60, gpuTime: 0.007);
        _pace.SetDisplay(60);
        Simulate(slow, 0.002, 60);
        AssertFrameRate(slow, 60);

        var display = new SimulatedDisplay(60);
        Simulate(display, 0.002, 60, longFrameInterval: 300);
        AssertFrameRate(display, 60);
    }

    private void Simulate(SimulatedDisplay display, double work, double seconds, int longFrameInterval = int.MaxValue)
    {
        var (from, gameTime) = (_now, 0.0);
        for (var i = 1; _now < from + seconds; i++)
        {
            gameTime += _pace.TimeStep;
            _frameStart = _now;
            var ready = _now + work * (0.7 + 0.6 * _random.NextDouble()) + (i % longFrameInterval == 0 ? 0.03 : 0);
            var presentedAt = Math.Max(ready, _pace.NextPresentTime) + 0.0003 * _random.NextDouble();
            var returnedAt = display.Present(presentedAt);
            if (_pace.ShouldWaitForDisplay(ready))
                returnedAt = display.WaitForDriver(presentedAt, returnedAt);
            returnedAt += 0.0002 * _random.NextDouble();
            _pace.RecordPresent(ready, presentedAt, returnedAt);
            _now = returnedAt;
        }
        Assert.InRange(gameTime / (_now - from), 0.99, 1.01);
    }

    private void AssertFrameRate(SimulatedDisplay display, double frameRate)
    {
        var shown = GetRecentFrames(display);
        Assert.Equal(frameRate, GetFrameRate(shown), frameRate * 0.01);
        var refreshCounts = shown.Zip(shown.Skip(1), (one, next) => Math.Round((next - one) * display.RefreshRate));
        Assert.InRange(refreshCounts.Count(it => it != Math.Round(display.RefreshRate / frameRate)), 0, shown.Count / 100);
    }

    /// <summary>Frames of the last 50 seconds, when the pacing has adapted to the display.</summary>
    private List<double> GetRecentFrames(SimulatedDisplay display) => display.ShownTimes.FindAll(it => it > _now - 50);

    private static double GetFrameRate(List<double> shown) => (shown.Count - 1) / (shown[^1] - shown[0]);
}
