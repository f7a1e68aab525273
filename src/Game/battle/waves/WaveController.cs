namespace HVT;

/// <summary>A timeline of waves. Its owner, a boss zone or the run, has to call <see cref="Tick"/>.</summary>
public sealed class WaveController
{
    private readonly List<Wave> _curWaves = [];
    private int _nextWaveIndex;

    /// <param name="waves">Sorted by start time.</param>
    public WaveController(List<Wave> waves) => Waves = waves;

    /// <summary>Raised when any wave starts. Static, so listeners have to unsubscribe when their scene ends.</summary>
    public static event Action<Wave>? waveStart;

    public float Time { get; private set; }

    public List<Wave> Waves { get; }

    public bool IsSpawnFinished => _nextWaveIndex == Waves.Count && _curWaves.Count == 0;

    public void Tick(float step)
    {
        Time += step;
        while (_nextWaveIndex < Waves.Count && Time >= Waves[_nextWaveIndex].StartTime)
        {
            var wave = Waves[_nextWaveIndex++];
            _curWaves.Add(wave);
            waveStart?.Invoke(wave);
            wave.OnStart();
        }
        for (var i = _curWaves.Count - 1; i >= 0; i--)
        {
            if (Time > _curWaves[i].EndTime)
                _curWaves.RemoveAt(i);
            else
                _curWaves[i].Tick(step);
        }
    }

    /// <summary>Jumps to a time on the timeline without spawning or announcing earlier waves.</summary>
    public void SetWaveTime(float time)
    {
        Time = time;
        _curWaves.Clear();
        for (_nextWaveIndex = 0; _nextWaveIndex < Waves.Count && time >= Waves[_nextWaveIndex].StartTime; _nextWaveIndex++)
            if (time < Waves[_nextWaveIndex].EndTime)
            {
                _curWaves.Add(Waves[_nextWaveIndex]);
                Waves[_nextWaveIndex].SetTime(time);
            }
    }
}
