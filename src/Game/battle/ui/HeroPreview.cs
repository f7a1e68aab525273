using System.Collections;

namespace HVT;

/// <summary>Shows the current hero in the UI.</summary>
public sealed class HeroPreview : Component
{
    private const int HandsAnimatorLayer = 1;
    private const string CheerAnimation = "chr1_cheer";

    public RigView rig = null!;
    public Animator anim = null!;

    /// <summary>Animation that is played when the view appears.</summary>
    public string Pose = "chr1_idle";

    protected override void OnEnable()
    {
        if (Game.Current?.CurPlayer.IsAlive() == true && Game.Current.CurPlayer.Object.GetInChildren<RigView>() is { } hero)
            // In battle, pistols aren't part of the rig, and hero.Weapon is empty: use the equipped weapon.
            (rig.Rig, rig.Weapon) = (hero.Rig, hero.Weapon.Length > 0 ? hero.Weapon : GetEquippedWeaponPaths());
        anim.DefaultState = Pose; // the animator starts this animation when its object is activated
        StartCoroutine(PlayWeaponPose());
    }

    private IEnumerator PlayWeaponPose()
    {
        yield return null;
        PlayWeaponPose(anim, Pose == CheerAnimation ? "cheer" : "idle");
    }

    /// <summary>Returns the resource paths of the equipped weapon, in the format of <see cref="RigView.Weapon"/>.</summary>
    public static string GetEquippedWeaponPaths()
    {
        var weapon = IngameSkill.GetCurrentWeaponSkillOrDefault();
        return string.Join('+', new[] { weapon?.res_weapon, weapon?.res_weapon2 }
            .Where(static path => !string.IsNullOrEmpty(path)).Select(static path => "Weapons/" + Path.GetFileName(path)).Where(Assets.HasRig));
    }

    /// <summary>Animates the hands to match the weapon.</summary>
    public static void PlayWeaponPose(Animator anim, string pose)
    {
        if (!anim.Play(pose, HandsAnimatorLayer))
            anim.Play("weapon_pistol_idle", HandsAnimatorLayer);
        if (pose != "cheer" || !anim.Play("cheer_left", HandsAnimatorLayer + 1))
            anim.Play("weapon_pistol_left_idle", HandsAnimatorLayer + 1); // the left hand has its own animations
    }
}
