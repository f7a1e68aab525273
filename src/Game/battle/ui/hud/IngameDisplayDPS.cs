using System.Collections;

namespace HVT;

/// <summary>Shows the damage per second, averaged over 10 seconds, while <see cref="DisplayDps"/> runs. Currently unused.</summary>
public sealed class IngameDisplayDPS
{
    private const int AverageSeconds = 10;

    public Text textDps = null!;
    public Animator dpsAnim = null!;

    public IEnumerator DisplayDps()
    {
        var recentDamage = new Queue<double>(Enumerable.Repeat(0d, AverageSeconds));
        var (prevTotal, prevDps) = (0d, 0d);
        var threshold = Table.Const.dps_change_anim_percent.ToRate();
        while (true)
        {
            var total = DamageRecorder.GetTotalValue();
            recentDamage.Dequeue();
            recentDamage.Enqueue(total - prevTotal);
            var dps = recentDamage.Average();
            var change = dps - prevDps;
            if (Math.Abs(change) > prevDps * threshold)
            {
                dpsAnim.Play(change > 0 ? "UI_DPS_attack" : "UI_DPS_noneAttack");
                prevDps = dps;
            }
            SetDpsText(dps);
            prevTotal = total;
            yield return Wait.Seconds(1);
        }
    }

    public void SetDpsText(double dps) => textDps.Value = string.Format(LocalizationManager.GetLocalizedString("ingame_ui_dps"), ((long)dps).ToNumString());
}
