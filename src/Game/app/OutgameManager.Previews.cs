using Emberwatch.Engine;

namespace HVT;

public sealed partial class OutgameManager
{
    /// <summary>Shows a hero with the weapon of the player's gear in a <see cref="WorldView"/>.</summary>
    public static void CreateCharacter(CharacterCache hero, SceneObject parent)
    {
        var weapon = Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon)?.Info.resource.Split('_')[^1];
        var drawing = Drawing(parent, "Characters/" + hero.Info.resource_path.Split('/')[^1], "chr1_idle");
        drawing.Weapon = weapon is not null && Assets.HasRig("Weapons/" + weapon) ? "Weapons/" + weapon : "";
    }

    /// <summary>Shows a creature in a <see cref="WorldView"/>.</summary>
    public static void CreateMonster(MonsterInfo monster, SceneObject parent) =>
        Drawing(parent, "Monster/" + monster.resource_path.Split('/')[^1], "idle");

    private static RigView Drawing(SceneObject parent, string rig, string state)
    {
        parent.ClearChildren();
        var drawing = new SceneObject("preview", parent).Add<RigView>();
        drawing.Rig = rig;
        var animator = drawing.Object.Add<Animator>();
        animator.IgnoreTimeScale = true;
        animator.Play(state);
        return drawing;
    }
}
