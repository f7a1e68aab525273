namespace HVT;

/// <summary>
/// Keeps a crowd from becoming noise: only so many sounds of a category play at once.
/// A sound counts for its length in game time.
/// </summary>
public sealed class SoundCategoryController : SingletonMono<SoundCategoryController>
{
    private struct ClipData
    {
        public float clipLength;
        public float timer;
    }

    private readonly Dictionary<ESoundCategory, List<ClipData>> dic = [];
    private Dictionary<ESoundCategory, int> maxCount = [];

    public bool Init { get; private set; }

    public void Initialize(Dictionary<ESoundCategory, int> limits)
    {
        maxCount = limits;
        Init = true;
    }

    /// <summary>False when the category is full. A limit of 0 is none.</summary>
    public bool TryAddCategory(ESoundCategory category, float clipLength)
    {
        if (!Init)
            Initialize(Table.SoundCategory.Values.ToDictionary(static it => it.name, static it => it.max));
        if (!dic.TryGetValue(category, out var clips))
            dic.Add(category, clips = []);
        var max = maxCount.GetValueOrDefault(category);
        if (max > 0 && clips.Count >= max)
            return false;
        clips.Add(new ClipData { clipLength = clipLength });
        return true;
    }

    protected override void OnUpdate()
    {
        foreach (var clips in dic.Values)
            for (var i = clips.Count - 1; i >= 0; i--)
            {
                var clip = clips[i];
                clip.timer += Time.Delta;
                if (clip.timer >= clip.clipLength)
                    clips.RemoveAt(i);
                else
                    clips[i] = clip;
            }
    }
}
