using System.Collections;

namespace HVT;

/// <summary>Cheers a hero on a screen, with one of five objects of the template, one for each rank.</summary>
internal sealed class RankCheers(Component screen, SceneObject[] ranks)
{
    private const float Seconds = 3;

    private Routine? _cheer;

    public void Play(int rank)
    {
        Hide();
        _cheer = screen.StartRoutine(Cheer(ranks[rank - 1]));
    }

    /// <summary>A screen that was left in the middle of it comes back without.</summary>
    public void Hide()
    {
        screen.StopRoutine(_cheer);
        foreach (var cheer in ranks)
            cheer.SetActive(false);
    }

    private static IEnumerator Cheer(SceneObject cheer)
    {
        cheer.SetActive(true);
        yield return Wait.Seconds(Seconds);
        cheer.SetActive(false);
    }
}
