namespace Emberwatch.Game.Tests.Accounts;

/// <summary>Things a player does, and what each adds to the purse or takes from it when it succeeds.</summary>
internal static class Deeds
{
    private const int Gold = 100001, Gem = 100002, Energy = 100003, Exp = 100012, HeroPoint = 100044;

    public static readonly Dictionary<string, Func<Task<List<ItemData>>>> All = new()
    {
        ["plays a stage"] = async () =>
        {
            var stage = Table.Stage[41001];
            if (!await Player.Stage.SendRequest_StageStart(stage))
                return [];
            List<ItemData> loot = [new(Gold, 200), new(Exp, 60), new(Gem, 3), new(100004, 2)];
            await Player.Stage.SendRequest_StageEnd(41001, true, EBossType.FinalBoss, loot, null);
            return [.. loot, new(Energy, -stage.cost_energy)];
        },
        ["buys energy for gems"] = async () =>
        {
            var product = Player.Currency.EnergyProduct_Gem;
            return await Player.Currency.SendRequest_BuyEnergy_Gem() ? [.. product.GetRewards().initItems, Minus(product.GetCost()!.Value)] : [];
        },
        ["levels a hero up"] = async () =>
        {
            var hero = Player.Character.CharacterCaches[0];
            var cost = hero.GetLevelUpCost();
            return await hero.SendRequest_LevelUp() ? cost.ConvertAll(Minus) : [];
        },
        ["levels the weapon up"] = async () =>
        {
            var weapon = Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon)!;
            var cost = Player.Equipment.GetLevelUpCost(weapon.Equipment);
            return await weapon.SendRequest_LevelUp() ? cost.ConvertAll(Minus) : [];
        },
        ["levels the weapon down"] = async () => await Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon)!.SendRequest_LevelDown(),
        ["takes the patrol's goods"] = async () => await Player.Patrol.Request_ReceivePatrol() ?? [],
        ["claims a stage reward"] = async () =>
        {
            var reward = Player.Stage.GetAllRewardCaches()[0];
            return await reward.SendRequest_ReceiveStageRewards() == StageRewardCache.EStageRewardResponse.Success ? reward.GetRewards() : [];
        },
        ["buys a reroll"] = async () =>
        {
            var product = Player.Shop.GetProductCache(263002);
            return await product.SendRequest_TryPurchase() ? [Minus(product.GetCost()!.Value)] : [];
        },
        ["takes another name"] = async () =>
            await Player.OutgamePlayer.SendRequest_ChangeNickName(Player.OutgamePlayer.NickName == "Ash" ? "Ember" : "Ash") ? [new(Gem, -Player.OutgamePlayer.GetChangeNickNameCost())] : [],
        ["opens a gift"] = async () =>
        {
            var mail = Player.Mail.MailCaches.Find(static mail => !mail.Received);
            return mail is not null && await mail.SendRequest_ReceiveReward() ? mail.GetAllRewards(rolled: true) : [];
        },
    };

    private static ItemData Minus(ItemData cost) => new(cost.key, -cost.amount, cost.type);
}
