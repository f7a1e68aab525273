namespace HVT;

/// <summary>Reads the table of the vigil as the game does, when its object starts; a faulty row ends up in the log. Nobody uses it yet.</summary>
public sealed class Test : Component
{
    private const string SurvivalTable = "Json/survival";

    protected override void OnStart() => TableReader.Read<SurvivalInfo>(SurvivalTable, AesEncryption.DecryptFile(Assets.Bytes(SurvivalTable)!));
}
