using Newtonsoft.Json;

namespace Bramwick.ActionTool.Data;

/// <summary>Finds templates by the names used in actor data, and caches actor data. Names are unique across all folders.</summary>
public sealed class ActionToolResourceManager : Singleton<ActionToolResourceManager>
{
    /// <summary>Template folders, registered in this order when the game starts.</summary>
    public static readonly string[] TemplateFolders =
        ["Monsters/Model", "Monsters_Boss", "Effect/Monster_Skills", "Effect/Player_Skills", "Effect/Player_Skills_new", "Effect/Skills"];

    private readonly Dictionary<string, string> m_cahcedResources = [];
    private readonly Dictionary<string, ActorData> m_actorDataDictionary = [];

    public void LoadAllAssetsFromResources(string folder)
    {
        foreach (var path in Assets.GetTemplatePaths(folder))
            Register(path[(path.LastIndexOf('/') + 1)..], path);
    }

    public void Register(string name, string path)
    {
        if (!m_cahcedResources.TryAdd(name, path) && m_cahcedResources[name] != path)
            throw new InvalidOperationException($"The templates \"{path}\" and \"{m_cahcedResources[name]}\" have the same name.");
    }

    /// <summary>Returns a template by name. Loads it on first use.</summary>
    public Template? GetCachedAssetOrNull(string name) =>
        m_cahcedResources.TryGetValue(name, out var path) ? ResourceManager.LoadAsset<Template>(path) : null;

    public ActorData LoadActorData(string path)
    {
        if (m_actorDataDictionary.TryGetValue(path, out var known))
            return known;
        var text = ResourceManager.LoadAsset<string>(path) ?? throw new FileNotFoundException($"The actor file \"{path}\" is missing.");
        try
        {
            var data = JsonConvert.DeserializeObject<ActorData>(text) ?? throw new JsonSerializationException("The file is empty.");
            Log.Info("Actor", $"{path}: {data.RendererName}");
            return m_actorDataDictionary[path] = data;
        }
        catch (JsonException error)
        {
            throw new InvalidDataException($"Actor \"{path}\": {error.Message}", error);
        }
    }
}
