namespace Bramwick.Core;

/// <summary>Finds sprites by names such as "atlas.sprite".</summary>
public sealed class SpriteAtlasManager : Singleton<SpriteAtlasManager>
{
    /// <summary>Logs an error and returns null if there is no such sprite.</summary>
    public static Sprite? Get(string? name)
    {
        if (string.IsNullOrEmpty(name))
        {
            Log.Error("Sprite", "sprite path is empty");
            return null;
        }
        if (Assets.HasSprite(name))
            return Assets.FindSprite(name);
        var parts = name.Split('.');
        if (parts.Length >= 2)
            return Instance.GetSprite(parts[0], parts[1]);
        Log.Error("Sprite", "sprite path is wrong. " + name);
        return null;
    }

    public Sprite? GetSprite(string key, string sprite)
    {
        if (Assets.HasAtlas(key))
            return Assets.FindSprite($"{key}.{sprite}");
        Log.Error("Sprite", "There is no spriteAtlas loaded. name: " + key);
        return null;
    }

    /// <summary>
    /// Preloads an atlas, so that the first screen that shows it doesn't stutter. Optional: sprites are also loaded on
    /// demand.
    /// </summary>
    public void LoadAtlas(string key) => Renderer.PreloadPages(
        [.. Assets.Sprites.Where(sprite => sprite.AtlasName == key).Select(static sprite => Assets.Pages[sprite.PageIndex].Name).Distinct()]);
}
