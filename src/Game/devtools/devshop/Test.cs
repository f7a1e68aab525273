namespace HVT;

/// <summary>Checks whether the survival table can be read. Errors are logged. Currently unused.</summary>
public sealed class Test : Component
{
    private const string SurvivalTable = "Json/survival";

    protected override void OnStart() => TableReader.Read<SurvivalInfo>(SurvivalTable, AesEncryption.DecryptFile(Assets.ReadBytes(SurvivalTable)!));
}
