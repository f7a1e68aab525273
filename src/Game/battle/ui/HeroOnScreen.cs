using System.Collections;

namespace HVT;

/// <summary>The hero of the running battle as a drawing on a screen, in a pose of his own.</summary>
public sealed class HeroOnScreen : Component
{
    private const int Hands = 1;
    private const string Cheer = "chr1_cheer";

    public RigView rig = null!;
    public Animator anim = null!;

    /// <summary>What he does whenever he appears.</summary>
    public string Pose = "chr1_idle";

    protected override void OnEnable()
    {
        if (Game.Current?.CurPlayer.Alive() == true && Game.Current.CurPlayer.Object.GetInChildren<RigView>() is { } hero)
            (rig.Rig, rig.Weapon) = (hero.Rig, hero.Weapon.Length > 0 ? hero.Weapon : WeaponInHand()); // in a fight pistols hover beside his hands
        anim.DefaultState = Pose; // begins as soon as the drawing below is switched on
        StartRoutine(HoldWeapon());
    }

    private IEnumerator HoldWeapon()
    {
        yield return null;
        HoldWeapon(anim, Pose == Cheer ? "cheer" : "idle");
    }

    /// <summary>The drawings of the weapon in the player's gear, as <see cref="RigView.Weapon"/> takes them.</summary>
    public static string WeaponInHand()
    {
        var weapon = IngameSkill.GetCurrentWeaponSkillOrDefault();
        return string.Join('+', new[] { weapon?.res_weapon, weapon?.res_weapon2 }
            .Where(static path => !string.IsNullOrEmpty(path)).Select(static path => "Weapons/" + Path.GetFileName(path)).Where(Assets.HasRig));
    }

    /// <summary>Moves the hands of a hero who stands still as his weapon wants it.</summary>
    public static void HoldWeapon(Animator anim, string pose)
    {
        if (!anim.Play(pose, Hands))
            anim.Play("weapon_pistol_idle", Hands);
        if (pose != "cheer" || !anim.Play("cheer_left", Hands + 1))
            anim.Play("weapon_pistol_left_idle", Hands + 1); // who holds two has a clip for each hand
    }
}
