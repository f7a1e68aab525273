namespace HVT;

/// <summary>The kinds of resources that table rows refer to.</summary>
public enum EResourceKind
{
    Template,
    Text,
    Sound,
    Atlas,
    MapData,
}

/// <summary>Checks whether the resources that table rows refer to exist.</summary>
internal static class TableResources
{
    public static bool Exists(EResourceKind kind, string path) => kind switch
    {
        EResourceKind.Template => Template.Exists(path),
        EResourceKind.Sound => Assets.HasSound(path),
        EResourceKind.Atlas => Assets.HasAtlas(path),
        _ => Assets.HasFile(path),
    };
}
