namespace HVT;

public sealed class MapInfo : TableInfo<int>
{
    public int key_number;
    public string resource_path = "";
    public string resource_path2 = ""; // folder of the map: "Maps/<name>"
    public int basic_box_drop;
    public int special_box_drop;
    public int area_start_time;
    public int heal_area_drop;
    public int gold_area_drop;
    public int heal_area_radius;
    public int gold_area_radius;
    public int bgm_key; // battle music; 0 = none

    public override int Key => key_number;

    /// <summary>Name of the map's folder, and prefix of its asset files.</summary>
    public string MapName => resource_path2.Replace("Maps/", "");

    public override void CheckDataValidate()
    {
        CheckResourceExist(EResourceKind.MapData, "resource_path", resource_path);
        CheckResourceExist(EResourceKind.Text, "tilemap", $"{resource_path2}/{MapName}_tilemap");
        CheckOptionalKey(Table.Sound, "bgm_key", bgm_key);
    }
}
