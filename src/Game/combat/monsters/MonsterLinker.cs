namespace HVT;

/// <summary>Groups a summoner with its summoned monsters. <see cref="IMonsterLink"/>s define what they share, e.g. damage.</summary>
public sealed class MonsterLinker
{
    private readonly List<IMonsterLink> m_links = [];

    public MonsterLinker(MonsterController spawner)
    {
        Spawner = spawner;
        spawner.m_linker = this;
    }

    public MonsterController Spawner { get; }

    public List<MonsterController> SpawnedMonsters { get; } = [];

    public void AddLink(IMonsterLink link)
    {
        link.Linker = this;
        m_links.Add(link);
    }

    public void RegisterMonster(MonsterController monster)
    {
        SpawnedMonsters.Add(monster);
        monster.m_linker = this;
        OnRegistered(monster);
    }

    public void RegisterMonsters(List<MonsterController> monsters)
    {
        SpawnedMonsters.AddRange(monsters);
        for (var i = 0; i < monsters.Count; i++)
        {
            monsters[i].m_linker = this;
            OnRegistered(monsters[i]);
        }
    }

    /// <summary>Removes a monster from the group. Removing the summoner dissolves the group.</summary>
    public void UnregisterMonster(MonsterController monster)
    {
        monster.m_linker = null;
        if (monster == Spawner)
            ClearAllLinks();
        else
            SpawnedMonsters.Remove(monster);
    }

    public void ClearAllLinks()
    {
        foreach (var monster in SpawnedMonsters)
            monster.m_linker = null;
        SpawnedMonsters.Clear();
        m_links.Clear();
    }

    public void OnDamaged(MonsterController monster, int damage)
    {
        for (var i = 0; i < m_links.Count; i++)
            m_links[i].OnDamaged(monster, damage);
    }

    public void OnDie(MonsterController monster)
    {
        for (var i = 0; i < m_links.Count; i++)
            m_links[i].OnDie(monster);
    }

    public void OnRemoved(MonsterController monster)
    {
        for (var i = 0; i < m_links.Count; i++)
            m_links[i].OnRemoved(monster);
    }

    public void OnRegistered(MonsterController monster)
    {
        for (var i = 0; i < m_links.Count; i++)
            m_links[i].OnRegistered(monster);
    }
}

public interface IMonsterLink
{
    MonsterLinker Linker { get; set; }

    void OnDamaged(MonsterController monster, int damage) { }

    void OnDie(MonsterController monster) { }

    void OnRemoved(MonsterController monster) { }

    void OnRegistered(MonsterController monster) { }
}

/// <summary>Damage to one monster is also dealt to all others of the group.</summary>
public sealed class MonsterLink_Damage : IMonsterLink
{
    private readonly List<MonsterController> m_cachedMonsters = [];
    private bool m_damaging;

    public MonsterLinker Linker { get; set; } = null!;

    public void OnRegistered(MonsterController monster) => monster.Hp = Linker.Spawner.Hp;

    public void OnDamaged(MonsterController monster, int damage)
    {
        if (m_damaging)
            return;
        m_damaging = true;
        m_cachedMonsters.Clear();
        m_cachedMonsters.AddRange(Linker.SpawnedMonsters);
        m_cachedMonsters.Add(Linker.Spawner);
        for (var i = 0; i < m_cachedMonsters.Count; i++)
            if (m_cachedMonsters[i] is { IsDead: false } other && other != monster)
                other.TakeDamage(damage);
        m_damaging = false;
    }
}

/// <summary>Kills or removes the summoned monsters together with their summoner.</summary>
public sealed class MonsterLink_Die : IMonsterLink
{
    public enum EDieAction { Die = 0, Remove = 1 }

    private readonly List<MonsterController> _cachedMonsterList = [];

    public MonsterLinker Linker { get; set; } = null!;

    public EDieAction DieAction;

    public void OnDie(MonsterController monster)
    {
        if (monster != Linker.Spawner)
            return;
        _cachedMonsterList.Clear();
        _cachedMonsterList.AddRange(Linker.SpawnedMonsters);
        for (var i = 0; i < _cachedMonsterList.Count; i++)
            if (_cachedMonsterList[i] is { IsDead: false } summonedMonster)
            {
                if (DieAction == EDieAction.Die)
                    summonedMonster.Dead();
                else
                    summonedMonster.RemoveDirectly();
            }
    }

    public void OnRemoved(MonsterController monster) => OnDie(monster);
}

/// <summary>All monsters of the group have the same health. Currently unused.</summary>
public sealed class MonsterLink_HP : IMonsterLink
{
    private readonly List<MonsterController> _cachedMonsterList = [];

    public MonsterLinker Linker { get; set; } = null!;

    public void OnRegistered(MonsterController monster) => monster.Hp = Linker.Spawner.Hp;

    public void OnDamaged(MonsterController monster, int damage)
    {
        _cachedMonsterList.Clear();
        _cachedMonsterList.Add(Linker.Spawner);
        _cachedMonsterList.AddRange(Linker.SpawnedMonsters);
        var left = monster.Hp;
        for (var i = 0; i < _cachedMonsterList.Count; i++)
            if (left >= 1)
                _cachedMonsterList[i].Hp = left;
            else if (!_cachedMonsterList[i].IsDead)
                _cachedMonsterList[i].Dead();
    }
}
