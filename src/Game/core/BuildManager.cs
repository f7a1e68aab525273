using System.Reflection;
using Newtonsoft.Json;

namespace Bramwick.Core;

/// <summary>What a build step writes down about its build.</summary>
public sealed class BuildData
{
    public DateTime buildTime;
    public string version = "";
    public string jenkinsBuildNumber = "";
}

/// <summary>The version that players see.</summary>
public static class BuildManager
{
    /// <summary>Where the build step leaves its description, seen from the project's root.</summary>
    public static readonly string s_buildDataDirPath = "content/texts/Build";
    public static readonly string s_buildDataFilePath = s_buildDataDirPath + "/BuildData.txt";
    private const string s_buildDataResourcePath = "Build/BuildData";

    public static string Version { get; } = typeof(BuildManager).Assembly.GetName().Version!.ToString(3);

    /// <summary>For the log: a published copy also names the commit that it was made from.</summary>
    public static string Build { get; } = typeof(BuildManager).Assembly.GetCustomAttribute<AssemblyInformationalVersionAttribute>()!.InformationalVersion;

    public static bool ReadBuildData(out BuildData data)
    {
        data = new BuildData();
        if (!Assets.Has(s_buildDataResourcePath) || Assets.Text(s_buildDataResourcePath) is not { } text)
            return false;
        data = JsonConvert.DeserializeObject<BuildData>(text) ?? data;
        return true;
    }

    public static string GetVersionText() =>
        "version : " + Version + (ReadBuildData(out var data) ? "_" + data.jenkinsBuildNumber : "");

    /// <summary>For the build step; the game never calls it.</summary>
    public static void SaveBuildData(BuildData data)
    {
        Directory.CreateDirectory(s_buildDataDirPath);
        AppUtil.SaveTextFile_Path(JsonConvert.SerializeObject(data), s_buildDataFilePath);
    }
}
