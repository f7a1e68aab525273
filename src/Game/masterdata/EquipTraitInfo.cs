/*
 * Turns the five pairs of trait columns into one list for callers, and has validation check the
 * same five keys against the trait table.
 */
namespace HVT;

/// <summary>The five trait slots of an equipment item. Slot n is active from rank n on.</summary>
public sealed class EquipTraitInfo : TableInfo<int>
{
    public int key_number;
    public int trait1; // key of the trait; 0 = no trait
    public int trait1_level;
    public int trait2;
    public int trait2_level;
    public int trait3;
    public int trait3_level;
    public int trait4;
    public int trait4_level;
    public int trait5;
    public int trait5_level;

    public override int Key => key_number;

    public List<TraitData> GetTraitDatas()
    {
        var traits = new List<TraitData>(5);
        Add(trait1, trait1_level, 1);
        Add(trait2, trait2_level, 2);
        Add(trait3, trait3_level, 3);
        Add(trait4, trait4_level, 4);
        Add(trait5, trait5_level, 5);
        return traits;

        // Skips keys of 0 or below, so the list can be shorter than five or empty. Take the rank
        // from the entry, not from its index: with only trait1 and trait3 set, the second entry
        // has rank 3.
        void Add(int key, int level, int rank)
        {
            if (key > 0)
                traits.Add(new TraitData(key, level, rank));
        }
    }

    public override void CheckDataValidate()
    {
        CheckOptionalKey(Table.Trait, "trait1", trait1);
        CheckOptionalKey(Table.Trait, "trait2", trait2);
        CheckOptionalKey(Table.Trait, "trait3", trait3);
        CheckOptionalKey(Table.Trait, "trait4", trait4);
        CheckOptionalKey(Table.Trait, "trait5", trait5);
    }
}
