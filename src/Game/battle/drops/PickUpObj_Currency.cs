namespace HVT;

/// <summary>An item that the hero can collect: not only currency, but also potions, bombs and skill boxes.</summary>
public sealed class PickUpObj_Currency : IngamePickUpObject
{
    private const string BombEffect = "Effect/Etc/blink";

    private bool CanOpenWindow => _info.item_type is EIngameItemType.xp or EIngameItemType.skillbox1 or EIngameItemType.skillbox2 or EIngameItemType.skillbox3;

    public override bool CanMagnet() => _info.magnet;

    /// <summary>Immediately collects flying items that may open a window: experience and skill boxes.</summary>
    public static void CollectFlyingExpAndSkillBoxes()
    {
        for (var i = _allPickups.Count - 1; i >= 0; i--)
            if (i < _allPickups.Count && _allPickups[i] is PickUpObj_Currency { IsFlying: true, CanOpenWindow: true } pickUp)
                pickUp.ForcePickUp();
    }

    public override void PickUp()
    {
        SoundController.Instance.PlaySoundByKey(_info.sound_key);
        var game = Game.Current;
        switch (_info.item_type)
        {
            case EIngameItemType.xp:
                game.AddExp(_amount);
                break;
            case EIngameItemType.gold:
                game.AddReward_Gold(_amount);
                break;
            case EIngameItemType.hp:
                game.CurPlayer.HealWithEffect(Table.Const.ingame_potion_heal_rate.ToRate());
                break;
            case EIngameItemType.magnet:
                for (var i = 0; i < _allPickups.Count; i++)
                    if (_allPickups[i].CanMagnet())
                        _allPickups[i].OnHit();
                break;
            case EIngameItemType.bomb:
                DetonateBomb(game);
                break;
            case EIngameItemType.skillbox1:
                game.Skill.AddSkillBox(1);
                break;
            case EIngameItemType.skillbox2:
                game.Skill.AddSkillBox(3);
                break;
            case EIngameItemType.skillbox3:
                game.Skill.AddSkillBox(5);
                break;
            case EIngameItemType.research_point:
                game.AddReward_ResearchPoint(_amount);
                break;
            case EIngameItemType.box:
                break;
            default:
                game.AddReward_Item(_info.key_number, _amount, addCount: _info.item_type != EIngameItemType.gem);
                break;
        }
    }

    /// <summary>Kills all normal monsters, except summoned ones.</summary>
    private static void DetonateBomb(Game game)
    {
        Effects.PlayAttached(BombEffect, IngameManager.Instance.Cam.Object);
        var monsters = game.allMonsters;
        for (var i = monsters.Count - 1; i >= 0; i--)
            if (i < monsters.Count && monsters[i] is { IsDead: false, MonsterType: EMonsterType.Normal, SpawnedByMonster: false } monster)
                monster.Dead();
    }
}
