namespace Emberwatch.Engine;

/// <summary>
/// Frame pacing: decides when to present a frame, and by how much game time advances. Each frame is shown for the same number
/// of refreshes, so that motion is even: 60 FPS on a 60 or 120 Hz display, 75 on 75 Hz, 72 on 144 Hz. Vsync sets the pace: the
/// next frame is timed from the refresh that has shown the previous one. All times are in seconds, of the same clock.
/// </summary>
internal sealed class FramePacer
{
    // If frames are later than this on average (in frame intervals), the game stops waiting for the display for a while. That
    // takes one late frame in 50, or five in a row.
    private const double MaxAverageLateness = 0.02;

    // Frames until the game waits for the display again: one second to ten minutes at 60 FPS.
    private const int MinRetryFrames = 60, MaxRetryFrames = 36_000;

    // _frameInterval is a multiple of _refreshInterval: at 120 Hz, each frame is shown for two refreshes.
    private double _refreshInterval, _frameInterval;
    private double _lastPresentedTime, _pendingTime;
    private double _averageLateness; // in frame intervals
    // _waitedFrames: frames since the game started to wait for the display. Negative: frames left until it waits again.
    private int _waitedFrames, _retryDelayFrames;

    public FramePacer()
    {
        SetDisplay(60);
        TimeStep = _frameInterval;
    }

    /// <summary>Time at which to present the next frame.</summary>
    public double NextPresentTime { get; private set; }

    /// <summary>
    /// Whether to wait until the presented frame is on screen. Without waiting, the driver queues up to three frames, and each adds
    /// one refresh of input latency. A slow machine needs that queue, because there the CPU and the GPU have to work in parallel.
    /// </summary>
    public bool ShouldWaitForDisplay => _waitedFrames >= 0;

    /// <summary>Seconds by which game time advances in the next frame.</summary>
    public double TimeStep { get; private set; }

    /// <summary>Call this when the window opens or moves to another display.</summary>
    /// <param name="refreshRate">Refresh rate reported by the display, in Hz. 0 if unknown.</param>
    public void SetDisplay(int refreshRate)
    {
        if (refreshRate is < 30 or > 600)
            refreshRate = 60;
        if (refreshRate % 60 == 59)
            refreshRate++; // use 60 and 120 Hz: some systems round 59.94 and 119.88 Hz down
        _refreshInterval = 1.0 / refreshRate;
        _frameInterval = Math.Max(1, refreshRate / 60) * _refreshInterval;
        (_averageLateness, _waitedFrames, _retryDelayFrames) = (0, 0, MinRetryFrames);
    }

    /// <summary>Calculates when to present the next frame. Call this after each frame.</summary>
    /// <param name="swapTime">Time at which the buffer swap was called.</param>
    /// <param name="presentedTime">Time at which the swap returned, or at which the frame was on screen if the game waited for that.</param>
    public void RecordPresent(double swapTime, double presentedTime)
    {
        var elapsed = presentedTime - _lastPresentedTime;
        _lastPresentedTime = presentedTime;

        // Present the next frame only 6 ms before the refresh that will show it, so that its input is recent. Slow GPUs get more time.
        var leadTime = Math.Min(ShouldWaitForDisplay ? 0.006 : 1, _refreshInterval * 0.75);
        // If the swap blocked, it ended at a refresh: calculate from there. Otherwise there is no vsync, or the driver has queued the
        // frame: present slightly faster than the frame rate, until the queue is full and the swap blocks.
        NextPresentTime = presentedTime - swapTime > 0.001
            ? presentedTime + _frameInterval - leadTime
            : Math.Max(swapTime, NextPresentTime + _frameInterval * 0.995);

        if (_waitedFrames++ >= 0)
        {
            _averageLateness += (Math.Min(elapsed / _frameInterval - 1, 1) - _averageLateness) * 0.005;
            if (_averageLateness > MaxAverageLateness)
            {
                // Exponential backoff: double the pause before the game waits for the display again. Then start halfway to the
                // limit: fewer late frames end the next attempt, but its first frame, which is always late, doesn't.
                _retryDelayFrames = _waitedFrames > 600 ? MinRetryFrames : Math.Min(_retryDelayFrames * 2, MaxRetryFrames);
                (_waitedFrames, _averageLateness) = (-_retryDelayFrames, MaxAverageLateness / 2);
            }
        }

        // Advance by the frame interval. The measured time varies a little, which would make motion jitter; the difference is
        // corrected gradually.
        _pendingTime += elapsed;
        TimeStep = Math.Abs(_pendingTime - _frameInterval) < 0.0025 ? _frameInterval + (_pendingTime - _frameInterval) * 0.05 : _pendingTime;
        _pendingTime -= TimeStep;
    }
}
