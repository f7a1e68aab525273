namespace HVT;

/// <summary>A chest that breaks when hit and drops items. The stage defines its drop table.</summary>
public sealed class IngameItem_Ruin : Damageable, IIngameItem
{
    private const string BreakEffect = "Effect/Etc/Fx_Pickup";

    protected override void OnEnable()
    {
        InitDamageable();
        MaxHp = Hp = 1;
    }

    public void Setup(ItemIngameInfo info, int amount) { }

    public override void Dead()
    {
        if (IsDead)
            return;
        base.Dead();
        Effects.Play(BreakEffect, Position);
        Game.Current.DropIngameObject(Game.Current.CurStage.ingame_box, Position);
        ResourceManager.Destroy(Object);
    }
}
