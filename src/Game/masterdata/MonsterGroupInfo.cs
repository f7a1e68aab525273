namespace HVT;

/// <summary>
/// A monster in a spawn group. Waves select monsters at random, by weight. The rows of one group share their key.
/// </summary>
public sealed class MonsterGroupInfo : TableInfo<int>
{
    public int key_number;
    public int monster_key;
    public int monster_level;
    public int monster_gacha; // weight for the random selection of a monster

    public override int Key => key_number;

    public override void CheckDataValidate()
    {
        CheckKeyExist(Table.Monster.ContainsKey(monster_key), "monster_key", monster_key);
    }
}
