namespace HVT;

/// <summary>The currencies that rules know by name.</summary>
[KeyOf<CurrencyInfo>]
public static class CurrencyKey
{
    public const int Gold = 100001;

    /// <summary>The premium currency.</summary>
    public const int Gem = 100002;
    public const int Energy = 100003;
    public const int WeaponScroll = 100004;
    public const int ArmorScroll = 100005;
    public const int NeckletScroll = 100006;
    public const int BeltScroll = 100007;
    public const int GloveScroll = 100008;
    public const int ShoesScroll = 100009;

    /// <summary>Raises the account's level instead of filling the purse.</summary>
    public const int AccountExp = 100012;

    /// <summary>Turns into a scroll of some slot when it is granted.</summary>
    public const int RandomScroll = 100013;

    /// <summary>Points of the mission boards; they begin at 0 each day and week.</summary>
    public const int DailyPoint = 100014;
    public const int WeeklyPoint = 100015;

    /// <summary>One for each try at the boss raid.</summary>
    public const int RaidEntry = 100031;

    /// <summary>One for each try at the survival challenge.</summary>
    public const int SurvivalEntry = 100032;

    /// <summary>Buys places for research, and great talents.</summary>
    public const int ResearchPoint = 100041;
    public const int RaidCoin = 100042;
    public const int HeroPoint = 100044;
}
