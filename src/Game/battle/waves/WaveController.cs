namespace HVT;

/// <summary>One timeline of waves, ticked by whoever owns it: a boss zone or the run.</summary>
public sealed class WaveController
{
    private readonly List<Wave> _curWaves = [];
    private int _next;

    /// <param name="waves">In ascending order of their start.</param>
    public WaveController(List<Wave> waves) => Waves = waves;

    /// <summary>Any wave on any timeline begins. Outlives the scene: unsubscribe.</summary>
    public static event Action<Wave>? waveStart;

    public float Time { get; private set; }

    public List<Wave> Waves { get; }

    public bool IsSpawnFinished => _next == Waves.Count && _curWaves.Count == 0;

    public void Tick(float step)
    {
        Time += step;
        while (_next < Waves.Count && Time >= Waves[_next].StartTime)
        {
            var wave = Waves[_next++];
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

    /// <summary>Goes on at this moment without replaying what came before: no batch, no announcement.</summary>
    public void SetWaveTime(float time)
    {
        Time = time;
        _curWaves.Clear();
        for (_next = 0; _next < Waves.Count && time >= Waves[_next].StartTime; _next++)
            if (time < Waves[_next].EndTime)
            {
                _curWaves.Add(Waves[_next]);
                Waves[_next].SetTime(time);
            }
    }
}
