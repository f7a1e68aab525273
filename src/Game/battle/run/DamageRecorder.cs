using System.Runtime.InteropServices;

namespace HVT;

/// <summary>Damage dealt in the current battle, by skill key.</summary>
public static class DamageRecorder
{
    private static readonly Dictionary<int, double> _damages = [];
    private static double _total;
    private static bool _dirty;

    public static void RecordDamage(int key, float damage)
    {
        if (damage == 0)
            return;
        _dirty = true;
        CollectionsMarshal.GetValueRefOrAddDefault(_damages, key, out _) += damage;
    }

    public static double GetValue(int key) => _damages.GetValueOrDefault(key);

    public static double GetTotalValue()
    {
        if (_dirty)
        {
            _total = 0;
            foreach (var damage in _damages.Values)
                _total += damage;
            _dirty = false;
        }
        return _total;
    }

    public static void Clear()
    {
        _damages.Clear();
        _total = 0;
        _dirty = false;
    }
}
