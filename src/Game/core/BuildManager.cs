using System.Reflection;
using Newtonsoft.Json;

namespace Bramwick.Core;

/// <summary>Information about a build, written by the build script.</summary>
public sealed class BuildData
{
    public DateTime buildTime;
    public string version = "";
    public string jenkinsBuildNumber = "";
}

/// <summary>The version of the game.</summary>
public static class BuildManager
{
    /// <summary>Folder of the build data, relative to the project's root.</summary>
    public static readonly string s_buildDataDirPath = "content/texts/Build";
    public static readonly string s_buildDataFilePath = s_buildDataDirPath + "/BuildData.txt";
    private const string s_buildDataResourcePath = "Build/BuildData";

    public static string Version { get; } = typeof(BuildManager).Assembly.GetName().Version!.ToString(3);

    /// <summary>Version for the log. Published builds also contain the commit hash.</summary>
    public static string Build { get; } = typeof(BuildManager).Assembly.GetCustomAttribute<AssemblyInformationalVersionAttribute>()!.InformationalVersion;

    public static bool ReadBuildData(out BuildData data)
    {
        data = new BuildData();
        if (!Assets.HasFile(s_buildDataResourcePath) || Assets.ReadText(s_buildDataResourcePath) is not { } text)
            return false;
        data = JsonConvert.DeserializeObject<BuildData>(text) ?? data;
        return true;
    }

    public static string GetVersionText() =>
        "version : " + Version + (ReadBuildData(out var data) ? "_" + data.jenkinsBuildNumber : "");

    /// <summary>Called by the build script, never by the game.</summary>
    public static void SaveBuildData(BuildData data)
    {
        Directory.CreateDirectory(s_buildDataDirPath);
        AppUtil.SaveTextFile_Path(JsonConvert.SerializeObject(data), s_buildDataFilePath);
    }
}
