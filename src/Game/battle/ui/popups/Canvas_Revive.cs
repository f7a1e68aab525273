using System.Collections;

namespace HVT;

/// <summary>Offers to revive the hero, for gems or for an ad, until the countdown ends.</summary>
[ResourcePath("UI/Ingame/Canvas_Revive")]
public sealed class Canvas_Revive : UiView
{
    private const float PulseStartScale = 0.2f;
    private const float PulseDuration = 0.5f;

    private float leftTime;
    private float waitTime;

    /// <summary>Whether the player has chosen to revive or give up, or is watching an ad. Further clicks are ignored.</summary>
    private bool _hasDecided;

    public SpriteText textDesc = null!;
    /// <summary>A campfire that shrinks with the countdown.</summary>
    public Animator fire = null!;
    public PopupButton_Currency btnRevive = null!;
    public ButtonBase btnAd = null!;
    public ButtonBase btnClose = null!;
    public Text textPaidReviveHealth = null!;
    public Text textAdReviveHealth = null!;
    public UI_PlayerCurrency currencyDisplay = null!;

    private static IngameCharacter Party => Game.Current.Character;

    protected override void OnCreate()
    {
        base.OnCreate();
        btnRevive.SetListener(() => OnClick_Revive().Forget());
        btnAd.SetListener(OnClick_Ad);
        btnClose.SetListener(OnClick_Close);
        textPaidReviveHealth.Value = FormatPercent(Table.Const.player_revive_health_currency);
        textAdReviveHealth.Value = FormatPercent(Table.Const.player_revive_health_ad);

        static string FormatPercent(int healthRate) => healthRate.ToRate().ToString("0%");
    }

    public override void OnShow()
    {
        _hasDecided = false;
        currencyDisplay.Refresh();
        btnRevive.SetCurrency(Party.reviveCostKey, Party.reviveCost);
    }

    /// <summary>Renews the invulnerability after a revival: the battle has already resumed while this window was fading out.</summary>
    protected override void OnDisable()
    {
        base.OnDisable();
        if (_hasDecided && Game.Current is { CurPlayer: { IsDead: false } hero })
            hero.GrantInvulnerability();
    }

    public void StartTimer(float seconds)
    {
        StopAllCoroutines();
        waitTime = leftTime = seconds;
        StartCoroutine(CountDown());
    }

    /// <summary>Counts down in real time, but not while the player watches an ad or uses another program.</summary>
    private IEnumerator CountDown()
    {
        var shownBefore = 0;
        while (leftTime > 0)
        {
            var shown = (int)leftTime;
            if (shown != shownBefore)
            {
                textDesc.text = shown.ToString();
                fire.Play("dwindle", 1, (1 - leftTime / waitTime) * fire.GetStateLength("dwindle"));
            }
            if (shownBefore != shown && shownBefore != (int)waitTime)
                Tween.Scale(textDesc.Object, 1).From(PulseStartScale).WithDuration(PulseDuration).WithEase(Ease.OutBounce).IgnoreTimeScale();
            shownBefore = shown;
            yield return null;
            if (!_hasDecided && App.IsFocused)
                leftTime -= Time.RealDelta;
        }
        OnClick_Close();
    }

    public async Task OnClick_Revive()
    {
        if (_hasDecided)
            return;
        if (!Player.Currency.TryConsume(Party.reviveCostKey, Party.reviveCost))
        {
            ToastMessageUtil.DoMessage_ShortCurrency();
            return;
        }
        _hasDecided = true;
        Party.ReviveByCurrency();
        CloseWindow();
        await Player.DbContext.SaveChanges(false);
    }

    public void OnClick_Ad()
    {
        if (_hasDecided)
            return;
        _hasDecided = true;
        GameManager.Instance.RequestAds("ingame_revive", watched =>
        {
            _hasDecided = watched;
            if (!watched)
                return;
            Party.ReviveByAd();
            Player.DbContext.SaveChanges(false).Forget(); // save, because watching an ad can advance a mission
            CloseWindow();
            HideImmediate(); // no fade-out, because the player made his choice before the ad
        });
    }

    private void CloseWindow() => UiManager.Pop(this, false);

    public void OnClick_Close()
    {
        if (_hasDecided)
            return;
        _hasDecided = true;
        UiManager.Pop(this, true);
        Game.Current.EndGame(win: false, endByUser: false);
    }
}
