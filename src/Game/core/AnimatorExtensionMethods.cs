namespace Bramwick.Core;

public static class AnimatorExtensionMethods
{
    /// <summary>Returns the clip's length in seconds, or 0 if there is no such clip.</summary>
    public static float GetAnimationClipLength(this Animator animator, string clipName) => animator.GetStateLength(clipName);

    public static bool HasState(this Animator animator, string stateName) => animator.HasState(stateName);
}

/// <summary>Currently unused.</summary>
public static class ColorExtensionMethods
{
    /// <summary>Parses a color such as "#ff8800". Invalid text returns transparent black.</summary>
    public static Color ToColor(this string text) => Color.TryParse(text, out var color) ? color : new Color(0, 0, 0, 0);
}
