namespace HVT;

/// <summary>
/// Controls the magnetic field: a damaging area that advances behind the hero. Stages with a negative <c>magnet_start</c>
/// have none.
/// </summary>
public abstract partial class Game
{
    private const string MagneticFieldTemplate = "Maps/mapBackGround/magneticField";
    private const float MagneticFieldStopDistance = 15;

    private MagneticFieldController? magnetCtr;

    public bool magneticFieldEnable => magnetCtr is not null;

    public void InitMagneticField(StageInfo stage)
    {
        if (stage.magnet_start < 0)
            return;
        magnetCtr = new MagneticFieldController();
        magnetCtr.Initialize(CurrentMap.Nodes, CurrentMap.Object.GetOrCreateChildByName("MagneticField"),
            ResourceManager.LoadAsset<Template>(MagneticFieldTemplate)!, stage.magnet_speed * 0.01f, stage.magnet_damage);
    }

    /// <summary>Moves the magnetic field forward along the path. The field stops before the gate of the given boss room.</summary>
    /// <param name="delay">Scaled seconds.</param>
    public async Task MoveMagneticField(EBossType slot, float delay)
    {
        if (magnetCtr is null || delay < 0)
            return;
        await Async.Delay(delay, CTS.Token);
        var (map, room) = (CurrentMap, CurrentMap.GetBossNode(slot)!);
        if (map.FindNodeWithDistance(0, map.Nodes.IndexOf(room), room.position, MagneticFieldStopDistance) is { } destination)
            magnetCtr.StartMove(destination);
    }
}
