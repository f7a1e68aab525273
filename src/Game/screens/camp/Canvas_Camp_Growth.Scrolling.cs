namespace HVT;

// Positions within a row or within the visible area are fractions: 0 is the top, 1 the bottom.
public sealed partial class Canvas_Camp_Growth
{
    public void JumpScrollToSlot(TalentInfo talent, float position, float seconds = 0.2f) => scroller.JumpTo(GetRowIndex(talent), position, GetPositionInRow(talent), seconds: seconds);

    /// <summary>
    /// Scrolls until the talent is between the margins, which are fractions of the visible height. If it is there already,
    /// centers it, or doesn't scroll if <paramref name="keepPositionIfVisible"/> is set.
    /// </summary>
    public void JumpScrollToSlotWithinRange(TalentInfo talent, float topMargin, float bottomMargin, bool keepPositionIfVisible)
    {
        var top = scroller.ScrollPosition - scroller.LookAheadBefore;
        var height = scroller.VisibleSize + scroller.LookAheadBefore + scroller.LookAheadAfter;
        var position = scroller.GetPosition(GetRowIndex(talent)) + GetCellViewSize(scroller, 0) * GetPositionInRow(talent);
        if (position <= top + height * topMargin)
            JumpScrollToSlot(talent, topMargin);
        else if (position >= top + height * (1 - bottomMargin))
            JumpScrollToSlot(talent, 1 - bottomMargin);
        else if (!keepPositionIfVisible)
            JumpScrollToSlot(talent, 0.5f);
    }

    /// <summary>Scrolls to the basic talent after the given one.</summary>
    public void JumpScrollToNextTalent(TalentInfo talent)
    {
        if (talent.talent_type == ETalentType.Basic && talent.talent_level < _talentGroup.Count && PlayerCamp_Growth.GetTalentOrNull(ETalentType.Basic, talent.order + 1) is { } next)
            JumpScrollToSlotWithinRange(next, 0.3f, 0.1f, keepPositionIfVisible: true);
    }

    private int GetRowIndex(TalentInfo talent) => _talentGroup.Count - talent.talent_level;

    private float GetPositionInRow(TalentInfo talent)
    {
        var basicTalents = _talentGroup[talent.talent_level].Where(static it => it.talent_type == ETalentType.Basic).OrderByDescending(static it => it.order).ToList();
        return Math.Max(basicTalents.IndexOf(talent), 0) / (float)basicTalents.Count;
    }
}
