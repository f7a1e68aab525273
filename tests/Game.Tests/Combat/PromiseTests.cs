using System.Globalization;
using System.Text.RegularExpressions;

namespace Emberwatch.Game.Tests.Combat;

/// <summary>
/// Checks that every bonus does what its text says. The affected value is measured in a battle with and without the bonus, and
/// the difference must match the number in the text. A text that <see cref="Measures"/> doesn't know fails.
/// </summary>
public sealed partial class PromiseTests : IDisposable
{
    private const int Never = int.MaxValue; // an unreachable level or order

    private readonly Arena _arena = new();
    private readonly Measures _measures;
    private readonly List<string> _broken = [];
    private int _kept;

    public PromiseTests() => _measures = new Measures(_arena);

    private static HVT.Game Game => HVT.Game.Current;

    public void Dispose()
    {
        _measures.End();
        _arena.Dispose();
    }

    [Fact]
    public void Passive_cards_keep_their_word()
    {
        foreach (var row in Table.Skill.Values.Where(static row => row.skill_type == ESkillCategory.buff))
            for (var level = 1; level <= IngameSkillCache.MaxLevelOf(row); level++)
                Check($"skill {row.key_number}, level {level}", row.GetLevelData(level).Desc_Localized, () =>
                {
                    for (var times = 0; times < level; times++)
                        Game.Skill.LearnSkill(row);
                }, () =>
                {
                    if (Game.Skill.GetSkillOrNull(row) is { } learned)
                        Game.Skill.RemoveSkill(learned);
                });
        Done();
    }

    [Fact]
    public void Traits_keep_their_word()
    {
        var worn = Table.EquipTrait.Values.SelectMany(static row => row.GetTraitDatas());
        var learned = Table.Talent.Values.Where(static row => row.trait > 0).Select(static row => new TraitData(row.trait, row.trait_level, 0));
        var first = Table.Trait.Keys.Select(static key => new TraitData(key, 1, 0));
        foreach (var trait in worn.Concat(learned).Concat(first).DistinctBy(static it => (it.traitKey, it.traitLevel)))
            Check($"trait {trait.traitKey}, level {trait.traitLevel}", Table.Trait[trait.traitKey].GetDescString(trait.traitLevel),
                () => Change(() => Player.Camp_Growth.traits.Add(trait)), () => Change(() => Player.Camp_Growth.traits.Remove(trait)));
        Done();
    }

    [Fact]
    public void Talents_keep_their_word()
    {
        Player.DbContext.Camp_growth.Entity.lastOrder_Basic = 1;
        var talents = Table.Talent.Values.Where(static row => row.talent_type == ETalentType.Basic).ToList();
        var orders = talents.ConvertAll(static row => row.order);
        talents.ForEach(static row => row.order = Never);
        foreach (var talent in talents)
            Check($"talent {talent.key_number}", talent.GetDescString(), () => Learn(talent, 1), () => Learn(talent, Never));
        for (var i = 0; i < orders.Count; i++)
            talents[i].order = orders[i];
        Done();

        void Learn(TalentInfo talent, int order) => Change(() =>
        {
            talent.order = order;
            Player.Camp_Growth.CalcAbility();
        });
    }

    [Fact]
    public void Heroes_keep_their_word()
    {
        var gifts = Table.CharacterUpgrade.Values.ToList();
        var needs = gifts.ConvertAll(static row => (row.level, row.rank));
        gifts.ForEach(static row => row.level = row.rank = Never);
        foreach (var gift in gifts)
        {
            _measures.HeroKey = gift.character_key;
            // The text of an unlocked skill applies only after learning it.
            var words = gift.ability == EUpgradeAbility.skill_unlock ? "A new skill on offer" : gift.GetLocalized_Desc();
            Check($"gift {gift.key_number} of hero {gift.character_key}", words, () => Learn(gift, 1), () => Learn(gift, Never));
        }
        for (var i = 0; i < needs.Count; i++)
            (gifts[i].level, gifts[i].rank) = needs[i];
        Done();

        void Learn(CharacterUpgradeInfo gift, int need) => Change(() =>
        {
            gift.level = gift.rank = need;
            Player.Character.RelearnAll();
        });
    }

    [Fact]
    public void Omens_keep_their_word()
    {
        foreach (var omen in Table.StageBuff.Values)
            Check($"omen {omen.key_number}", omen.Desc_Localized, () => Game.ApplyStageBuff(omen), Game.GlobalStageStatus.Clear);
        Done();
    }

    /// <summary>Changes the account and recreates the hero, whose bonuses come from there.</summary>
    private void Change(Action account)
    {
        account();
        _measures.Enter();
    }

    private void Check(string row, string text, Action give, Action take)
    {
        text = InTotal().Replace(text, "$1$3$2"); // "+5% (+10% in total)" becomes "+10%"
        var promises = _measures.Of(text).ToList();
        if (promises.Count == 0)
            _broken.Add($"{row}: nobody measures \"{text}\"");
        foreach (var (measure, asked, slack) in promises)
        {
            take();
            var before = measure.Take();
            give();
            var after = measure.Take();
            take();
            var change = measure.Share ? 100 * (after / before - 1) : after - before;
            if (Math.Abs(change - asked) <= slack)
                _kept++;
            else
                _broken.Add(string.Create(CultureInfo.InvariantCulture, $"{row}: \"{text}\" changes {change:0.###} ({before} to {after})"));
        }
    }

    private void Done()
    {
        Assert.True(_broken.Count == 0, string.Join('\n', _broken));
        Assert.NotEqual(0, _kept);
    }

    [GeneratedRegex(@"^(.*[ +-])[\d.]+%?(.*?) \([+-]([\d.]+%?) in total\)")]
    private static partial Regex InTotal();
}
