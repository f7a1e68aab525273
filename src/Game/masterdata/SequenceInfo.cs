namespace HVT;

/// <summary>A phase of the run, named after the boss that ends it.</summary>
public enum ESequenceType
{
    mid1 = 0,
    mid2 = 1,
    final = 2,
}

/// <summary>Schedules a wave within a phase of the run. The rows of one sequence share their key.</summary>
public sealed class SequenceInfo : TableInfo<int>
{
    public int key_number;
    public int wave_key;
    public ESequenceType map_area;
    public int wave_start; // seconds after the start of the phase
    public int wave_duration; // seconds
    public string pre_effect = ""; // "wave" shows a warning first

    public override int Key => key_number;

    public override void CheckDataValidate()
    {
        CheckKeyExist(Table.Wave.ContainsKey(wave_key), "wave_key", wave_key);
    }
}
