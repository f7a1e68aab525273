using Bramwick.QA;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Console commands with invalid arguments must never make an account unusable.</summary>
public sealed class CommandTests : LobbyTestBase
{
    public CommandTests()
    {
        QAManager.RegisterQaFunctions<QaFunction_Global>(dontDestroyOnLoad: true);
        QAManager.RegisterQaFunctions<QaFunction_Outgame>(dontDestroyOnLoad: true);
    }

    [Theory]
    [InlineData("/character 30001 20 3", "/character 30002 0 0", "/character 30003 -1 1000000")]
    [InlineData("/equip 0 0 80012", "/equip 99 9999 80012", "/equip -5 -5 80012")]
    [InlineData("/talent 99999", "/survival_cnt 99999", "/bossraid_cnt 99999", "/level 99999")]
    [InlineData("/talent -1", "/survival_cnt -9", "/bossraid_cnt -9", "/level -9", "/relic -9", "/expedition -9")]
    [InlineData("/currency 100002 -99999999", "/currency 100003 -99999999", "/ticket -99999", "/scroll -99999", "/currency_character -99999", "/rndScroll -9")]
    [InlineData("/guide_mission", "/guide_mission")]
    public void Invalid_arguments_leave_the_account_usable(params string[] lines)
    {
        foreach (var line in lines)
        {
            QAManager.RunStringCommand(line);
            HeadlessHost.RunFor(0.5f);
        }
        Assert.All(Save.Currency.Values, static currency => Assert.True(currency.amount >= 0, $"{currency.key}: {currency.amount}"));
        UiManager.Clear();
        LogIn();
        EnterLobby();
        foreach (var tab in Enum.GetValues<Canvas_Bottom.EBottomTab>())
            SelectTab(tab);
        Assert.All(Player.Character.CharacterCaches, static hero => Assert.True(hero.Rank is >= 1 and <= CharacterCache.MaxRank && hero.Level is >= 1 and <= CharacterCache.MaxLevel));
    }
}
