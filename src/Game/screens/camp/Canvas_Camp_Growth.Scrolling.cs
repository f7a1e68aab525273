namespace HVT;

// Positions within a row or within the visible area are fractions: 0 is the top, 1 the bottom.
public sealed partial class Canvas_Camp_Growth
{
    public void JumpScrollToSlot(TalentInfo talent, float place, float seconds = 0.2f) => scroller.JumpTo(RowOf(talent), place, PlaceInRow(talent), seconds: seconds);

    /// <summary>
    /// Scrolls to a talent that is out of view or too close to the edge. One that is well in view is centered, unless
    /// <paramref name="keepWhenInside"/> is set.
    /// </summary>
    public void JumpScrollToSlotWithinRange(TalentInfo talent, float above, float below, bool keepWhenInside)
    {
        var top = scroller.ScrollPosition - scroller.LookAheadBefore;
        var height = scroller.VisibleSize + scroller.LookAheadBefore + scroller.LookAheadAfter;
        var at = scroller.PositionOf(RowOf(talent)) + GetCellViewSize(scroller, 0) * PlaceInRow(talent);
        if (at <= top + height * above)
            JumpScrollToSlot(talent, above);
        else if (at >= top + height * (1 - below))
            JumpScrollToSlot(talent, 1 - below);
        else if (!keepWhenInside)
            JumpScrollToSlot(talent, 0.5f);
    }

    /// <summary>Scrolls to the basic talent that follows this one.</summary>
    public void JumpScrollToNextTalent(TalentInfo talent)
    {
        if (talent.talent_type == ETalentType.Basic && talent.talent_level < _talentGroup.Count && PlayerCamp_Growth.TalentOrNull(ETalentType.Basic, talent.order + 1) is { } next)
            JumpScrollToSlotWithinRange(next, 0.3f, 0.1f, keepWhenInside: true);
    }

    private int RowOf(TalentInfo talent) => _talentGroup.Count - talent.talent_level;

    private float PlaceInRow(TalentInfo talent)
    {
        var basics = _talentGroup[talent.talent_level].Where(static it => it.talent_type == ETalentType.Basic).OrderByDescending(static it => it.order).ToList();
        return Math.Max(basics.IndexOf(talent), 0) / (float)basics.Count;
    }
}
