namespace HVT;

/// <summary>Takes pictures of a battle at certain moments.</summary>
internal sealed class Film(PictureSheet sheet, List<float> moments)
{
    private int _next;

    public void Watch(float time)
    {
        if (_next == moments.Count || time < moments[_next])
            return;
        _next++;
        sheet.Add(Picture.Take());
    }
}
