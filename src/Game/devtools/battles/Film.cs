namespace HVT;

/// <summary>Takes screenshots of a battle at given times.</summary>
internal sealed class Film(PictureSheet sheet, List<float> moments)
{
    private int _next;

    public bool IsDone => _next == moments.Count;

    public void Watch(float time)
    {
        if (IsDone || time < moments[_next])
            return;
        _next++;
        sheet.Add(Picture.Take());
    }
}
