namespace HVT;

/// <summary>
/// Limits how many sounds of a category play at once. A sound counts as playing for the length of its clip, in game
/// time.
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

    /// <summary>Returns false if too many sounds of this category are already playing. A limit of 0 means unlimited.</summary>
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
