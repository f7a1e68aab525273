namespace HVT;

/// <summary>Generates unique ids for equipment items.</summary>
public sealed class IdGenerator(long biggestUid)
{
    private long m_biggestUid = biggestUid;

    public long Generate() => m_biggestUid = Math.Max(unchecked(m_biggestUid + 1), 0);
}
