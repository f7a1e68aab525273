using Emberwatch.Engine;

namespace HVT;

/// <summary>Stars of a skill or a hero. Those that the next step would bring beat.</summary>
public sealed class StarRow : Component
{
    public List<Image> stars = [];

    public void Show(int on, int next = 0)
    {
        for (var i = 0; i < stars.Count; i++)
        {
            Tween.Kill(stars[i].Object);
            stars[i].Object.LocalScale = System.Numerics.Vector2.One;
            stars[i].Sprite = SpriteAtlasManager.Get(i < on + next ? "UI.star_on" : "UI.star_off");
            if (i >= on && i < on + next)
                Tween.Scale(stars[i].Object, 1.2f).In(0.5f).With(Ease.InOutSine).Repeat(yoyo: true).RealTime();
        }
    }
}
