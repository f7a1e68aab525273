using System.Numerics;

namespace HVT;

// Updates the screen for the selected hero and tab.
public sealed partial class Canvas_CharacterMain
{
    public void Refresh()
    {
        var hero = m_selectedCharacter;
        usm.Play(m_currentTab.ToString());
        Refresh_CharacterModel(hero);
        Refresh_Character(hero);
        Refresh_CharacterStat(hero);
        Refresh_CharacterSkill(hero);
        Refresh_EnhanceObjects(hero);
        switch (m_currentTab)
        {
            case EEnhanceTab.CharacterList:
                Refresh_CharacterSlots(hero);
                break;
            case EEnhanceTab.UpgradeLevel:
                Refresh_LevelSlots(hero);
                break;
            case EEnhanceTab.UpgradeRank:
                Refresh_RankSlots(hero);
                break;
        }
    }

    public void Refresh_CharacterModel(CharacterCache hero)
    {
        if (_displayedHero == hero)
            return;
        _displayedHero = hero;
        OutgameManager.CreateCharacter(hero, characterRanderModelParent);
        characterRanderModelParent.Get<Sequence>()?.Play(); // plays the hero's entrance animation
    }

    public void Refresh_Character(CharacterCache hero)
    {
        var (unlocked, playState) = (hero.IsUnlocked(), hero.GetPlayState(EPlayStateGroup.Normal));
        stars.Object.SetActive(unlocked);
        btn_enhance.Object.SetActive(unlocked && m_currentTab == EEnhanceTab.CharacterList);
        btn_selectMain.Object.SetActive(unlocked);
        btn_selectSub.Object.SetActive(unlocked);
        btn_unlock.Object.SetActive(!unlocked);
        obj_unlockCost.SetActive(!unlocked);
        characterPlayState.SetState(unlocked ? playState : ECharacterPlayState.None);
        obj_alertUpgrade.SetActive(hero.CanLevelUpOrRankUp);
        if (unlocked)
        {
            stars.SetStar(hero.Rank, CharacterCache.MaxRank - hero.Rank);
            btn_enhance.SetEnable(true);
            btn_selectMain.SetEnable(playState != ECharacterPlayState.Main);
            btn_selectSub.SetEnable(playState != ECharacterPlayState.Sub);
            return;
        }
        var cost = hero.GetUnlockCost();
        btn_unlock.SetEnable(hero.CanUnlock() == CharacterCache.EUnlockResponse.Success);
        unlockCurrency.Setup(cost);
        text_unlockCurrencyPossess.Value = Player.Currency.Get(cost.key).ToNumString();
    }

    public void Refresh_CharacterStat(CharacterCache hero)
    {
        text_characterName.Value = hero.Info.Localized_Name;
        text_lvl.CountTo(hero.Level);
        var status = hero.CreateBaseStatus();
        text_dmg.CountTo((long)status.GetValue(EStat.Damage));
        text_hp.CountTo((long)status.GetValue(EStat.MaxHp));
        var showsIncrease = m_currentTab == EEnhanceTab.UpgradeLevel && !hero.IsMaxLevel;
        Add(text_lvl_plus, 1);
        Add(text_dmg_plus, (int)(hero.Info.level_dmg * (1 + status.GetPercentAdd(EStat.Damage))));
        Add(text_hp_plus, (int)(hero.Info.level_hp * (1 + status.GetPercentAdd(EStat.MaxHp))));

        void Add(Text text, int amount)
        {
            text.Value = showsIncrease ? $"+{amount}" : "";
            text.Object.Parent!.Rebuild();
        }
    }

    public void Refresh_CharacterSkill(CharacterCache hero) => skillSlots.Fill(
        [1, 3, 5], (slot, rank) => slot.Setup(hero.upgradeRankData.First(row => row.rank == rank), hero.Unlocked ? hero.Rank : 0));

    public void Refresh_EnhanceObjects(CharacterCache hero)
    {
        btn_levelTab.SetEnable(m_currentTab == EEnhanceTab.UpgradeLevel);
        btn_rankTab.SetEnable(m_currentTab == EEnhanceTab.UpgradeRank);
        btn_levelUp.SetEnable(!hero.IsMaxLevel);
        btn_rankUp.SetEnable(!hero.IsMaxRank);
        obj_alertLevel.SetActive(hero.CanLevelUp() == CharacterCache.ELevelUpResponse.Success);
        obj_alertRank.SetActive(hero.CanRankUp() == CharacterCache.ERankUpResponse.Success);
        // Hide the prices at the maximum level or rank.
        levelupCurrency1.Object.Parent!.SetActive(!hero.IsMaxLevel);
        levelupCurrency2.Object.Parent!.SetActive(!hero.IsMaxLevel);
        rankupCurrency.Object.Parent!.SetActive(!hero.IsMaxRank);
        if (m_currentTab == EEnhanceTab.UpgradeRank && !hero.IsMaxRank)
        {
            var cost = hero.GetRankUpCost();
            rankupCurrency.Setup(cost);
            text_rankUpCostPossess.Value = Player.Currency.Get(cost.key).ToNumString();
            text_rankUpCostPossess.Color = PriceColor.GetColor(cost);
        }
        else if (m_currentTab == EEnhanceTab.UpgradeLevel && hero.GetLevelUpCost() is [var gold, var points])
        {
            ShowPrice(levelupCurrency1, gold);
            ShowPrice(levelupCurrency2, points);
        }
    }

    public void Refresh_CharacterSlots(CharacterCache hero)
    {
        var heroes = Player.Character.CharacterCaches.OrderByDescending(static it => it.Unlocked).ToList();
        characterSlots.Fill(heroes, (slot, listedHero) =>
        {
            slot.Setup(listedHero);
            slot.SetSelection(listedHero == hero);
            slot.SetListener(OnClick_CharacterSlot);
        });
    }

    public void Refresh_LevelSlots(CharacterCache hero)
    {
        levelSlots.Fill(hero.upgradeLevelData, (slot, row) => slot.Setup(row, hero.Level));
        ScrollToNext(scroll_levels, hero.upgradeLevelData.Count(row => row.level <= hero.Level), levelSlots.Count);
    }

    public void Refresh_RankSlots(CharacterCache hero)
    {
        rankSlots.Fill(hero.upgradeRankData, (slot, row) => slot.Setup(row, hero.Rank));
        ScrollToNext(scroll_ranks, hero.upgradeRankData.Count(row => row.rank <= hero.Rank), rankSlots.Count);
    }

    /// <summary>Scrolls to the last level or rank that the hero has reached, so that the next one is right below.</summary>
    private static void ScrollToNext(ScrollView list, int reachedCount, int count)
    {
        Layout.RebuildNow(list.Object);
        list.StopMovement();
        list.Offset = new Vector2(0, Math.Clamp((reachedCount - 1) * list.Content!.Height / count, 0, list.MaxOffset.Y));
    }

    private static void ShowPrice(CurrencyUi price, ItemData cost)
    {
        price.amountFormat = "x{0}";
        price.Setup(cost);
        price.text.Color = PriceColor.GetColor(cost);
    }
}
