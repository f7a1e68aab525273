namespace HVT;

/// <summary>Keys of the currencies that the code refers to.</summary>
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

    /// <summary>Converted to account XP when granted.</summary>
    public const int AccountExp = 100012;

    /// <summary>Converted to scrolls of random equipment types when granted.</summary>
    public const int RandomScroll = 100013;

    /// <summary>Points for completing daily missions. Reset every day.</summary>
    public const int DailyMissionPoint = 100014;
    public const int WeeklyMissionPoint = 100015;

    /// <summary>Entry tickets for the boss raid.</summary>
    public const int RaidTicket = 100031;

    /// <summary>Entry tickets for the survival challenge.</summary>
    public const int SurvivalTicket = 100032;

    /// <summary>Pays for research slots and epic talents.</summary>
    public const int ResearchPoint = 100041;
    public const int RaidCoin = 100042;
    public const int HeroPoint = 100044;
}
