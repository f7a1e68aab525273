namespace HVT;

/// <summary>One star of a skill's level.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class Star : Component
{
    public enum EStarState
    {
        Disable = 0,
        Enable = 1,

        /// <summary>An animated star for the level that the skill reaches if the player chooses the card.</summary>
        Current = 2,
    }

    public SceneObject disable = null!;
    public SceneObject current = null!;
    public SceneObject enable = null!;

    public void SetState(EStarState state)
    {
        disable.SetActive(state == EStarState.Disable);
        enable.SetActive(state == EStarState.Enable);
        current.SetActive(state == EStarState.Current);
    }
}

/// <summary>Shows the level of a skill as stars. Evolved skills have a single, different star.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class SkillStarList : Component
{
    public Star[] normalStars = [];
    public Star upgradeStar = null!;

    public void SetStar(int activeCount, int currentCount)
    {
        upgradeStar.Object.SetActive(false);
        for (var i = 0; i < normalStars.Length; i++)
        {
            normalStars[i].Object.SetActive(true);
            normalStars[i].SetState(i < activeCount ? Star.EStarState.Enable
                : i < activeCount + currentCount ? Star.EStarState.Current
                : Star.EStarState.Disable);
        }
    }

    public void SetUpgradeStar(bool current)
    {
        foreach (var star in normalStars)
            star.Object.SetActive(false);
        upgradeStar.Object.SetActive(true);
        upgradeStar.SetState(current ? Star.EStarState.Current : Star.EStarState.Enable);
    }

    /// <summary>Shows the stars of a learned skill.</summary>
    public void Show(SkillInfo info, int level)
    {
        if (info.IsUpgradeSkill)
            SetUpgradeStar(false);
        else
            SetStar(level, 0);
    }
}
