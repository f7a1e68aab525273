namespace Emberwatch.Engine.Tests.Platform;

public sealed class FramePacerTests
{
    /// <summary>A simulated display with its GPU and driver. With vsync, it shows one frame per refresh.</summary>
    /// <param name="queueLength">Frames that the driver queues before the buffer swap blocks. Negative: no vsync.</param>
    private sealed class SimulatedDisplay(double refreshRate, int queueLength)
    {
        private readonly Queue<double> _queue = [];
        private double _renderedTime, _lastShownTime;

        /// <summary>GPU time per frame, in seconds.</summary>
        public double GpuTime { get; init; } = 0.002;

        /// <summary>Whether the driver can wait until a frame is on screen. If not, it waits until the frame is rendered.</summary>
        public bool CanWait { get; init; } = true;

        public List<(double StartTime, double SwapTime, double ShownTime)> Frames { get; } = [];

        /// <summary>Returns the time at which the buffer swap returns.</summary>
        public double Swap(double startTime, double readyTime, double swapTime)
        {
            _renderedTime = Math.Max(readyTime, _renderedTime) + GpuTime;
            _lastShownTime = queueLength < 0 ? swapTime
                : Math.Max(Math.Ceiling(Math.Max(swapTime, _renderedTime) * refreshRate), Math.Round(_lastShownTime * refreshRate) + 1) / refreshRate;
            Frames.Add((startTime, swapTime, _lastShownTime));
            _queue.Enqueue(_lastShownTime);
            while (_queue.Count > Math.Max(queueLength, 0))
                swapTime = Math.Max(swapTime, _queue.Dequeue());
            return swapTime;
        }

        public double Wait(double time) => Math.Max(time, CanWait ? _lastShownTime : _renderedTime);
    }

    private readonly FramePacer _pacer = new();
    private readonly Random _random = new(1);
    private double _now;

    /// <summary>One frame in 1000 is late.</summary>
    [Theory]
    [InlineData(30, 30, 1), InlineData(48, 48, 1), InlineData(59.94, 59, 1), InlineData(60, 60, 1), InlineData(75, 75, 1), InlineData(100, 100, 1)]
    [InlineData(119.88, 119, 2), InlineData(143.86, 144, 2), InlineData(164.9, 165, 2), InlineData(240, 240, 4)]
    [InlineData(75, 0, 1), InlineData(144, 60, 2), InlineData(60, 120, 1)]
    public void Frames_are_shown_for_the_same_time_and_without_delay(double refreshRate, int reportedRate, int refreshesPerFrame)
    {
        for (var queueLength = 0; queueLength <= 3; queueLength++)
        {
            var display = new SimulatedDisplay(refreshRate, queueLength);
            _pacer.SetDisplay(reportedRate);
            Simulate(display, cpuTime: 0.04, seconds: 5); // the first frames are slow
            Simulate(display, cpuTime: 0.004, seconds: 100, lateFrameInterval: 1000);
            var frames = GetRecentFrames(display);
            Assert.InRange(CountUnevenFrames(frames, refreshRate, refreshesPerFrame), 0, frames.Count / 500);
            Assert.InRange(frames.Average(it => it.ShownTime - it.SwapTime), 0, 0.008);
            Assert.Equal(refreshesPerFrame, frames.Average(it => it.ShownTime - it.StartTime) * refreshRate, 0.1);
        }
    }

    /// <summary>If the CPU and the GPU can't finish a frame within one refresh interval, they have to work in parallel.</summary>
    [Theory]
    [InlineData(0.004, 0.014, true), InlineData(0.008, 0.009, true), InlineData(0.014, 0.004, true), InlineData(0.009, 0.009, false), InlineData(0.004, 0.002, false)]
    public void Slow_machines_and_drivers_that_cannot_wait_miss_hardly_any_refresh(double cpuTime, double gpuTime, bool canWait)
    {
        var display = new SimulatedDisplay(59.94, queueLength: 3) { GpuTime = gpuTime, CanWait = canWait };
        _pacer.SetDisplay(59);
        Simulate(display, cpuTime, seconds: 600);
        Assert.InRange(CountUnevenFrames(display.Frames, 59.94, 1), 0, 30);
    }

    /// <summary>Software rendering reports no display.</summary>
    [Theory]
    [InlineData(75, 75), InlineData(144, 72), InlineData(null, 60)]
    public void Without_vsync_the_frame_rate_follows_the_reported_refresh_rate(int? reportedRate, double frameRate)
    {
        var display = new SimulatedDisplay(60, queueLength: -1);
        if (reportedRate is { } rate)
            _pacer.SetDisplay(rate);
        Simulate(display, cpuTime: 0.004, seconds: 100);
        Assert.Equal(frameRate, GetRecentFrames(display).Count / 50.0, 0.5);
    }

    private void Simulate(SimulatedDisplay display, double cpuTime, double seconds, int lateFrameInterval = int.MaxValue)
    {
        var (from, gameTime) = (_now, 0.0);
        for (var i = 1; _now < from + seconds; i++)
        {
            gameTime += _pacer.TimeStep;
            var ready = _now + cpuTime * (0.8 + 0.4 * _random.NextDouble()) + (i % lateFrameInterval == 0 ? 0.03 : 0);
            var swap = Math.Max(ready, _pacer.NextPresentTime) + 0.0003 * _random.NextDouble();
            var presented = display.Swap(_now, ready, swap);
            if (_pacer.ShouldWaitForDisplay)
                presented = display.Wait(presented);
            _now = presented + 0.0002 * _random.NextDouble();
            _pacer.RecordPresent(swap, _now);
        }
        Assert.InRange(gameTime / (_now - from), 0.99, 1.01);
    }

    private List<(double StartTime, double SwapTime, double ShownTime)> GetRecentFrames(SimulatedDisplay display) =>
        display.Frames.FindAll(it => it.SwapTime > _now - 50);

    private static int CountUnevenFrames(List<(double StartTime, double SwapTime, double ShownTime)> frames, double refreshRate, int refreshesPerFrame) =>
        frames.Zip(frames.Skip(1)).Count(it => Math.Round((it.Second.ShownTime - it.First.ShownTime) * refreshRate) != refreshesPerFrame);
}
