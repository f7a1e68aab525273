namespace Emberwatch.Engine;

/// <summary>
/// Frame pacing: decides when to present a frame, and by how much game time advances. Each frame is shown for the same number
/// of refreshes, so that motion is even: 60 FPS on a 60 or 120 Hz display, 75 on 75 Hz, 72 on 144 Hz.
/// The refresh rate that a display reports may be wrong, so it is measured: some frames are presented immediately, so that vsync
/// blocks each until the next refresh. The time between two of them is the refresh interval. All times are in seconds.
/// </summary>
internal sealed class FramePacer
{
    private const double MaxFrameInterval = 1 / 59.0; // longest frame interval: at least 59 FPS, if the display supports it
    private const double MinRefreshInterval = 1 / 600.0; // shortest refresh interval of any display; shorter frames weren't blocked by vsync
    private const int MinSamples = 8; // samples needed to measure the refresh interval
    private const int MinFramesInTime = 30; // consecutive frames that must be ready in time before the game waits for the display
    private const int RetryFrames = 900; // frames without waiting for the display, after waiting had no effect or made frames late
    private const double MinLeadTime = 0.003; // seconds between presenting a frame and the refresh, enough for most GPUs to draw it
    private const double FirstMeasurementDelay = 0.1; // seconds; after a longer delay, the refreshes in between couldn't be counted

    private readonly List<double> _samples = new(MinSamples);
    private int _wantedSamples, _measurementFramesLeft; // samples needed for the current measurement, and frames left to take them
    private int _framesInTime; // consecutive frames that were ready in time; counts up from -RetryFrames after waiting has failed
    private bool _isQueueFull; // whether the driver's frame queue is full; each measurement fills it
    private bool _wasBlocked;
    private double _reportedInterval; // refresh interval as reported by the display; 0 if there is no vsync
    private double _refreshInterval, _frameInterval; // refresh interval, and frame interval (a multiple of it)
    private double _leadTime = MinLeadTime; // frames are presented this long before the refresh, so that the GPU can draw them
    private double _nextPresentTime, _lastPresentedTime, _pendingTime, _averageLateness;

    /// <summary>Time of the last observed refresh, time of the next measurement, and delay between measurements.</summary>
    private double _lastRefreshTime, _nextMeasurementTime = double.PositiveInfinity, _measurementDelay;

    public FramePacer()
    {
        SetRefreshInterval(1 / 60.0);
        TimeStep = _frameInterval;
    }

    /// <summary>Time to present the next frame. 0 (immediately) during a measurement.</summary>
    public double NextPresentTime => IsMeasuring ? 0 : _nextPresentTime;

    /// <summary>
    /// Whether to wait until this frame is on screen. Without waiting, the driver queues up to three frames, and each adds one
    /// refresh of input latency. A slow game doesn't wait, because it needs the queue to avoid missed refreshes. If frames are
    /// shown for several refreshes each, the queue is empty anyway.
    /// </summary>
    public bool ShouldWaitForDisplay(double readyTime) => readyTime < NextPresentTime && _refreshInterval == _frameInterval && _framesInTime >= MinFramesInTime;

    /// <summary>Seconds by which game time advances in the next frame.</summary>
    public double TimeStep { get; private set; }

    private bool IsMeasuring => _measurementFramesLeft > 0;

    /// <summary>
    /// Starts to measure the refresh rate. Call it whenever the window is on another display. Without any call, the game runs at
    /// 60 FPS and doesn't wait for vsync.
    /// </summary>
    /// <param name="rate">Refresh rate reported by the display, in Hz. Used until the measurement is complete.</param>
    public void SetDisplay(int rate)
    {
        _reportedInterval = 1.0 / (rate is >= 30 and <= 600 ? rate : 60);
        SetRefreshInterval(_reportedInterval);
        _measurementDelay = FirstMeasurementDelay;
        StartMeasurement(MinSamples);
    }

    /// <param name="readyTime">Time at which the game had finished the frame.</param>
    /// <param name="swapTime">Time at which the buffer swap was called.</param>
    /// <param name="presentedTime">Time at which the swap returned. With vsync, this is the time of a refresh.</param>
    public void RecordPresent(double readyTime, double swapTime, double presentedTime)
    {
        var (elapsed, wasMeasuring) = (presentedTime - _lastPresentedTime, IsMeasuring);
        var isBlocked = _reportedInterval > 0 && !wasMeasuring && presentedTime - swapTime > _leadTime / 4;
        _framesInTime = readyTime < NextPresentTime ? _framesInTime + 1 : Math.Min(_framesInTime, 0);
        if (readyTime > _nextPresentTime && !wasMeasuring && _refreshInterval == _frameInterval && _leadTime > MinLeadTime)
            _leadTime -= 0.000002; // the game itself was late, not the GPU: slowly reduce the time reserved for the GPU
        if (wasMeasuring)
            Measure(elapsed, blockedTime: presentedTime - readyTime, presentedTime);
        else if (_isQueueFull && _framesInTime == MinFramesInTime + 1)
            // This was the first frame that waited for the display. That empties the driver's queue, so the frame must have taken
            // longer than usual. If not, waiting has no effect with this driver: stop it for a while.
            (_isQueueFull, _framesInTime) = elapsed > 1.5 * _frameInterval ? (false, _framesInTime) : (true, -RetryFrames);
        else if (_reportedInterval > 0 && swapTime - _nextPresentTime < 0.001)
            CheckLateness(elapsed);

        // If vsync hasn't blocked, calculate the next refresh from the previous one.
        var next = presentedTime - _leadTime + _frameInterval;
        _nextPresentTime = wasMeasuring || isBlocked ? next : _nextPresentTime + Math.Max(_frameInterval, Math.Round((next - _nextPresentTime) / _refreshInterval) * _refreshInterval);
        if (isBlocked)
            _lastRefreshTime = presentedTime;
        if (isBlocked && _frameInterval < MaxFrameInterval)
            _nextMeasurementTime = presentedTime + _measurementDelay;
        else if (!wasMeasuring && presentedTime > _nextMeasurementTime)
            // Measure again, because vsync hasn't blocked for a while. Either the driver queues frames and only blocks when the
            // queue is full, or slow frames have disturbed the last measurement.
            StartMeasurement(_frameInterval < MaxFrameInterval ? 1 : MinSamples);
        // Advance by the frame interval. The measured time varies a little, which would make motion jitter; the difference is
        // corrected gradually.
        _pendingTime += elapsed;
        TimeStep = Math.Abs(_pendingTime - _frameInterval) < 0.003 ? _frameInterval + (_pendingTime - _frameInterval) * 0.05 : _pendingTime;
        _pendingTime -= TimeStep;
        _lastPresentedTime = presentedTime;
    }

    private void StartMeasurement(int sampleCount)
    {
        _samples.Clear();
        (_wantedSamples, _measurementFramesLeft, _wasBlocked, _averageLateness) = (sampleCount, 12 + 6 * sampleCount, false, 0);
        (_isQueueFull, _framesInTime) = (true, 0);
    }

    private void Measure(double elapsed, double blockedTime, double presentedTime)
    {
        // The time between two frames is a refresh interval if vsync has blocked both. A slow frame may have missed a refresh,
        // so it only counts as blocked if it spent at least half of its time waiting.
        var isBlocked = elapsed > MinRefreshInterval && blockedTime > elapsed * (elapsed > MaxFrameInterval ? 0.5 : 0.2);
        var isRefresh = isBlocked && _wasBlocked;
        _wasBlocked = isBlocked;
        if (isRefresh)
            _samples.Add(elapsed);
        if (--_measurementFramesLeft > 0 && _samples.Count < _wantedSamples)
            return;
        _measurementFramesLeft = 0;
        _samples.Sort();
        if (_samples.Count == MinSamples)
        {
            SetRefreshInterval(_samples.Where(it => it < _samples[MinSamples / 4] * 1.25).Average());
            _measurementDelay = FirstMeasurementDelay;
        }
        else if (isRefresh && Math.Abs(elapsed / _refreshInterval - 1) > 0.05)
            StartMeasurement(MinSamples); // the refresh interval has changed: measure it anew
        else if (!isRefresh && _frameInterval > MaxFrameInterval)
            SetRefreshInterval(_reportedInterval); // measured below 59 Hz, but vsync doesn't block then: use the reported rate
        if (isRefresh)
        {
            var refreshCount = (presentedTime - _lastRefreshTime) / _refreshInterval; // refreshes since the last observed one; the more there are, the more exact the result
            if (refreshCount > 0.5 && Math.Abs(refreshCount - Math.Round(refreshCount)) < 0.25)
                SetRefreshInterval((presentedTime - _lastRefreshTime) / Math.Round(refreshCount));
            _lastRefreshTime = presentedTime;
        }
        _measurementDelay = Math.Min(_measurementDelay * 2, 60);
        _nextMeasurementTime = presentedTime + _measurementDelay;
    }

    private void SetRefreshInterval(double interval)
    {
        (_refreshInterval, _frameInterval) = (interval, interval * Math.Max(1, Math.Floor(MaxFrameInterval / interval)));
        _leadTime = Math.Min(_leadTime, interval * 0.7); // must stay shorter than a refresh interval
    }

    /// <summary>
    /// Checks whether frames that were presented in time are shown late. In that case, the refresh interval has changed or the
    /// GPU needs more time.
    /// </summary>
    private void CheckLateness(double elapsed)
    {
        _averageLateness += (elapsed / _frameInterval - 1 - _averageLateness) * 0.05;
        if (Math.Abs(_averageLateness) < 0.05)
            return;
        _leadTime += 0.002;
        StartMeasurement(MinSamples);
        if (_leadTime > _refreshInterval * 0.6)
            _framesInTime = -RetryFrames;
    }
}
