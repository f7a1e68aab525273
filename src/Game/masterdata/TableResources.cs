namespace HVT;

/// <summary>What kind of built-in resource a row names.</summary>
public enum EResourceKind
{
    Template,
    Text,
    Sound,
    Atlas,
    MapData,
}

/// <summary>Whether the things that table rows name are there.</summary>
internal static class TableResources
{
    public static bool Exists(EResourceKind kind, string path) => kind switch
    {
        EResourceKind.Template => Template.Exists(path),
        EResourceKind.Sound => Assets.HasSound(path),
        EResourceKind.Atlas => Assets.HasAtlas(path),
        _ => Assets.Has(path),
    };
}
