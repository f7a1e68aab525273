namespace Bramwick.Core;

public static class AnimatorExtensionMethods
{
    /// <summary>Seconds; 0 when there is no such clip.</summary>
    public static float GetAnimationClipLength(this Animator animator, string clipName) => animator.ClipLength(clipName);

    public static bool HasState(this Animator animator, string stateName) => animator.Has(stateName);
}

/// <summary>Nobody uses it yet.</summary>
public static class ColorExtensionMethods
{
    /// <summary>"#ff8800" and its like; what is no colour becomes fully transparent black.</summary>
    public static Color ToColor(this string text) => Color.TryParse(text, out var color) ? color : new Color(0, 0, 0, 0);
}
