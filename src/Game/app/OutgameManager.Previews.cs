namespace HVT;

public sealed partial class OutgameManager
{
    /// <summary>Shows a hero in a <see cref="WorldView"/>, usually with the player's weapon. Null hides the view.</summary>
    public static void CreateCharacter(CharacterCache? hero, SceneObject parent, bool showWeapon = true)
    {
        parent.SetActive(hero is not null);
        if (hero is null)
            return;
        var rigView = ShowActor("hero", "Characters/" + Path.GetFileName(hero.Info.resource_path), parent, 1, "chr1_idle");
        if (!showWeapon)
            return;
        rigView.Weapon = HeroPreview.GetEquippedWeaponPaths();
        HeroPreview.PlayWeaponPose(rigView.Object.Get<Animator>()!, "idle");
    }

    /// <summary>Shows a monster in a <see cref="WorldView"/>.</summary>
    public static void CreateMonster(MonsterInfo monster, SceneObject parent) => CreateActor("monster", monster.resource_path, parent, 0);

    /// <summary>
    /// Shows an actor in a child object of <paramref name="parent"/>. The actor is given by its path, such as
    /// "Actors/Monster/wolf". An empty path removes the child object.
    /// </summary>
    public static void CreateActor(string childName, string dataPath, SceneObject parent, int sortingOrder)
    {
        if (dataPath.Length > 0)
            ShowActor(childName, dataPath[(dataPath.IndexOf('/') + 1)..], parent, sortingOrder, "idle");
        else
            parent.FindChild(childName)?.DestroyNow();
    }

    /// <summary>Creates the actor's object, or reuses the template's placeholder together with its shadow and pose.</summary>
    private static RigView ShowActor(string name, string rig, SceneObject parent, int order, string state)
    {
        var actorObject = parent.FindChild(name) ?? parent.FindChild(nameof(RigView)) ?? new SceneObject(name, parent);
        actorObject.Name = name;
        var rigView = actorObject.GetOrAdd<RigView>();
        (rigView.Rig, rigView.Order) = (rig, order);
        if (actorObject.Get<Animator>() is null)
        {
            var animator = actorObject.Add<Animator>();
            (animator.DefaultState, animator.IgnoreTimeScale) = (state, true);
        }
        actorObject.SetActive(false); // deactivate and reactivate the object to restart its animation
        actorObject.SetActive(true);
        return rigView;
    }
}
