using System.Collections;

namespace HVT;

/// <summary>Plays a celebration effect on a screen. Each rank has its own effect.</summary>
internal sealed class RankEffects(Component screen, SceneObject[] effects)
{
    private const float EffectSeconds = 3;

    private Coroutine? _effectCoroutine;

    public void Play(int rank)
    {
        Hide();
        _effectCoroutine = screen.StartCoroutine(PlayEffect(effects[rank - 1]));
    }

    /// <summary>Hides the effects. Also call this when the screen opens: the last effect may have been interrupted.</summary>
    public void Hide()
    {
        screen.StopCoroutine(_effectCoroutine);
        foreach (var effect in effects)
            effect.SetActive(false);
    }

    private static IEnumerator PlayEffect(SceneObject effect)
    {
        effect.SetActive(true);
        yield return Wait.Seconds(EffectSeconds);
        effect.SetActive(false);
    }
}
