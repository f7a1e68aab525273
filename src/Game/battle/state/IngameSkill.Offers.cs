namespace HVT;

/// <summary>Skills on offer: available choices, level-up cards, rerolls and skill boxes.</summary>
public sealed partial class IngameSkill
{
    private const int CardsPerOffer = 3;

    // Result of CalcPossibleSelections. The next call reuses the list.
    private static readonly List<SkillLearnData> s_cachedResults = [];

    /// <summary>Returns the skills that can be learned or upgraded now. The next call reuses the returned list.</summary>
    public List<SkillLearnData> CalcPossibleSelections()
    {
        var (attacks, buffs) = (AttackSkills.Count, BuffSkills.Count);
        s_cachedResults.Clear();
        foreach (var info in m_availableSkills)
        {
            if (info.skill_type == ESkillCategory.instant || _data.prevLearnSkills.Contains(info.key_number))
                continue;
            var learned = GetSkillOrNull(info);
            if (learned is not null && learned.IsMaxLevel)
                continue;
            if (info.appear_formula > 0)
            {
                if (!CanEnchantSkill(info.appear_formula))
                    continue;
            }
            else if (learned is null
                && ((info.skill_type == ESkillCategory.attack && attacks >= MAX_SKILL_COUNT)
                    || (info.skill_type == ESkillCategory.buff && buffs >= MAX_SKILL_COUNT)))
                continue;
            s_cachedResults.Add(new SkillLearnData(info, (learned?.Level ?? 0) + 1));
        }
        return s_cachedResults;
    }

    /// <summary>Whether the ingredients of an evolved skill have reached the required levels.</summary>
    public bool CanEnchantSkill(int formulaKey)
    {
        var formula = Table.SkillFormula[formulaKey];
        return Has(formula.skill1, formula.skill1_level) && (formula.skill2 <= 0 || Has(formula.skill2, formula.skill2_level));

        bool Has(int key, int level) => FindLearnedSkill(key) is { } skill && skill.Level >= level;
    }

    /// <summary>Picks one candidate at random, by weight. Evolved skills take precedence over all others.</summary>
    public static SkillLearnData SelectRandom(List<SkillLearnData> candidates)
    {
        var pool = candidates.Exists(card => card.skillInfo.IsUpgradeSkill)
            ? candidates.FindAll(card => card.skillInfo.IsUpgradeSkill)
            : candidates;
        var sum = 0;
        foreach (var card in pool)
            sum += GetWeight(card);
        // If no candidate has a weight, choose with equal chances rather than offer no card.
        return sum > 0 ? pool.SelectWeightRandom(GetWeight) : pool.SelectRandom();
    }

    private static int GetWeight(SkillLearnData card)
    {
        var info = card.skillInfo;
        if (info.IsUpgradeSkill)
            return info.gacha_rate;
        if (info.acquire_type == ESkillAcquireType.weapon)
            return (int)((1 + Game.Current.GlobalStageStatus.GetValue(EGlobalStat.WeaponSkillRateIncrement)) * info.gacha_rate);
        return info.skill_type == ESkillCategory.buff
            ? (int)((1 + Game.Current.GlobalStageStatus.GetValue(EGlobalStat.PlayerSkillBuffUp)) * info.gacha_rate)
            : info.gacha_rate;
    }

    /// <summary>Picks several different candidates at random. Returns the given list itself if all of them are needed.</summary>
    public static List<SkillLearnData> SelectRandom(List<SkillLearnData> candidates, int amount)
    {
        if (amount >= candidates.Count)
            return candidates;
        var left = new List<SkillLearnData>(candidates);
        var picked = new List<SkillLearnData>(amount);
        for (; amount > 0; amount--)
        {
            var card = SelectRandom(left);
            left.Remove(card);
            picked.Add(card);
        }
        return picked;
    }

    /// <summary>Replaces the cards on offer. If there is nothing left to learn, offers all instant skills.</summary>
    public void RollSelection()
    {
        var candidates = CalcPossibleSelections();
        // Remove forced cards whose skill can't be upgraded anymore, e.g. because a skill box has raised it to the maximum.
        skill_tan.RemoveAll(forced => !candidates.Exists(card => card.skillInfo == forced.skillInfo));
        if (_data.skillAcceptCount < Table.Const.skill_only_weapon_count)
            candidates.RemoveAll(card => card.skillInfo.skill_type != ESkillCategory.attack);

        var offer = new List<SkillSelection>(CardsPerOffer);
        if (candidates.Count > 0)
        {
            while (offer.Count < CardsPerOffer && skill_tan.Count > 0)
            {
                var forced = skill_tan[0];
                skill_tan.RemoveAt(0);
                offer.Add(ToSelection(forced));
                candidates.RemoveAll(card => card.skillInfo.key_number == forced.skillInfo.key_number);
            }
            if (offer.Count < CardsPerOffer)
                foreach (var card in SelectRandom(candidates, CardsPerOffer - offer.Count))
                    offer.Add(ToSelection(card));
        }
        else
            foreach (var info in m_availableSkills)
                if (info.skill_type == ESkillCategory.instant)
                    offer.Add(ToSelection(new SkillLearnData(info, 1)));
        _data.skillSelections = offer;

        static SkillSelection ToSelection(SkillLearnData card) => new() { skillKey = card.skillInfo.key_number, level = card.level };
    }

    /// <summary>Rolls new cards if one of those on offer can no longer be learned, e.g. after opening a skill box.</summary>
    private void ReplaceObsoleteCards()
    {
        if (_data.skillSelections.Count == 0)
            return;
        var possible = CalcPossibleSelections();
        foreach (var card in _data.skillSelections)
            if (possible.Count == 0 ? Table.Skill[card.skillKey].skill_type != ESkillCategory.instant : !possible.Exists(it => it.skillInfo.key_number == card.skillKey))
            {
                RollSelection();
                return;
            }
    }

    public List<SkillInfo> GetCurrentSelections() => _data.skillSelections.ConvertAll(card => Table.Skill[card.skillKey]);

    /// <summary>Learns an offered skill for a skill point. Without a point, does nothing: a card can't be taken twice.</summary>
    public void AcceptSelection(SkillInfo info)
    {
        if (_data.skillPoint < 1)
            return;
        _data.skillAcceptCount++;
        _data.skillPoint--;
        _data.skillSelections.Clear();
        LearnSkill(info);
        RemoveFormulaSkill(info);
        if (_data.skillPoint > 0)
            RollSelection();
    }

    public void AddPoint(int points)
    {
        _data.skillPoint += points;
        if (_data.skillSelections.Count == 0)
            RollSelection();
        UiEvents.Raise(UiEvent.Ingame_UpdateSkillPoint);
    }

    // ---- rerolls

    public static int GetRerollCost(int previousRerolls) => previousRerolls switch
    {
        0 => Table.Const.skill_reroll_cost_1,
        1 => Table.Const.skill_reroll_cost_2,
        2 => Table.Const.skill_reroll_cost_3,
        3 => Table.Const.skill_reroll_cost_4,
        4 => Table.Const.skill_reroll_cost_5,
        5 => Table.Const.skill_reroll_cost_6,
        6 => Table.Const.skill_reroll_cost_7,
        7 => Table.Const.skill_reroll_cost_8,
        8 => Table.Const.skill_reroll_cost_9,
        _ => Table.Const.skill_reroll_cost_10,
    };

    /// <summary>Pays for a reroll and replaces the cards on offer immediately. The task completes once this is saved.</summary>
    public async Task<bool> RerollSelection()
    {
        var price = GetRerollCost(RerollCount);
        if (!Player.Currency.TryConsume(CurrencyKey.Gem, price))
            return Player.FailWith(EPlayerError._ShortGems);
        _data.skillRerollCnt++;
        RollSelection();
        if (price < 1)
            TrackingEventManager.Instance.SendTrackingEventIngame(IngameTrackingType.ingame_skill_refresh_free, "", 0);
        else
            TrackingEventManager.Instance.SendTrackingEventIngame(IngameTrackingType.ingame_skill_refresh_gem, "", price);
        await Player.DbContext.SaveChanges(false);
        return true;
    }

    public void RerollSelectionByAd()
    {
        _data.skillRerollAdCnt++;
        RollSelection();
        TrackingEventManager.Instance.SendTrackingEventIngame(IngameTrackingType.ingame_skill_refresh_ad, "", 0);
        Player.DbContext.SaveChanges(false).Forget(); // save, because watching an ad can advance a mission
    }

    // ---- skill boxes

    public void AddSkillBox(int rewards)
    {
        _data.skillBoxes.Add(rewards);
        UiEvents.Raise(UiEvent.Ingame_UpdateSkillBoxPoint);
    }

    /// <summary>Opens the oldest skill box and learns its skills: preferably evolved skills, then upgrades, new skills, instant skills.</summary>
    public List<SkillLearnData> OpenSkillBox()
    {
        var rewards = new List<SkillLearnData>();
        var left = _data.skillBoxes[0];
        _data.skillBoxes.RemoveAt(0);
        for (; left > 0; left--)
        {
            var candidates = CalcPossibleSelections();
            if (candidates.Count == 0)
            {
                candidates = m_availableSkills.FindAll(info => info.skill_type == ESkillCategory.instant).ConvertAll(info => new SkillLearnData(info, 1));
                if (candidates.Count == 0)
                    break;
                Learn(candidates.SelectRandom());
                continue;
            }
            if (!candidates.Exists(card => card.skillInfo.IsUpgradeSkill) && candidates.Exists(card => card.level > 1))
                candidates.RemoveAll(card => card.level == 1);
            Learn(SelectRandom(candidates));
        }
        ReplaceObsoleteCards();
        return rewards;

        void Learn(SkillLearnData card)
        {
            LearnSkill(card.skillInfo);
            RemoveFormulaSkill(card.skillInfo);
            rewards.Add(card);
        }
    }
}
