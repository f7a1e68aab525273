using Bramwick.Sounds;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Core;

public sealed class SoundTests : IDisposable
{
    private readonly LogCatcher _log = new();
    private readonly SoundManager _manager;
    private readonly SoundData _hit;

    public SoundTests()
    {
        Project.MountContent();
        HeadlessHost.Begin();
        _manager = SoundManager.Instance;
        _manager.SetBgmOnOff(true);
        _manager.SetSfxOnOff(true);
        _hit = Assets.Sound("Sounds/boss_warning")!;
    }

    public void Dispose() => _log.Dispose();

    private static SoundData Music(string name) => ResourceManager.LoadAsset<SoundData>("Sounds/" + name)!;

    [Fact]
    public void Plain_effects_share_a_source_and_others_get_their_own_for_a_while()
    {
        Assert.Same(_manager.Effects[0], _manager.PlaySfx(_hit));
        Assert.Single(_manager.Effects);
        var soft = _manager.PlaySfx(_hit, 0.5f)!;
        Assert.Equal((2, 0.5f), (_manager.Effects.Count, soft.source.Volume));
        HeadlessHost.Run(_hit.Seconds + 0.2f);
        Assert.Single(_manager.Effects);
        Assert.Null(_manager.PlaySfx(null));
    }

    [Fact]
    public void At_double_speed_a_sound_is_heard_to_its_end()
    {
        Time.Scale = 2;
        var soft = _manager.PlaySfx(_hit, 0.5f)!;
        HeadlessHost.Run(_hit.Seconds * 0.8f);
        Assert.True(soft.IsPlaying);
        _manager.AllPause();
        HeadlessHost.Run(_hit.Seconds * 2);
        Assert.Equal(2, _manager.Effects.Count);
        _manager.AllResume();
        HeadlessHost.Run(_hit.Seconds);
        Assert.Single(_manager.Effects);
    }

    /// <summary>Repeated pickups play their clips up and down the scale. A combo stays on the highest clip.</summary>
    [Theory]
    [InlineData("pick_exp", true)]
    [InlineData("combo", false)]
    public void A_run_of_steps_turns_round_or_stays_on_top(string name, bool turns)
    {
        var sound = Assets.Sound("Sounds/" + name)!;
        var steps = new List<int>();
        for (var i = 0; i < 3 * sound.Clips.Count; i++)
        {
            HeadlessHost.Run(0.2f);
            steps.Add(sound.Clips.ToList().IndexOf(Clips.Choose(sound).Name));
        }
        Assert.Equal((0, sound.Clips.Count - 1), (steps[0], steps.Max()));
        Assert.Equal(turns ? [1] : [0, 1], steps.Zip(steps.Skip(1), static (from, to) => Math.Abs(to - from)).Distinct().Order());
        HeadlessHost.Run(2);
        Assert.Same(sound, Clips.Choose(sound));
    }

    /// <summary>The sound of a monster's attack is a warning, so it plays even if many hits of the hero are playing.</summary>
    [Fact]
    public void A_charge_is_heard_through_the_thick_of_a_fight()
    {
        Project.Load();
        for (var i = 0; i < 30; i++)
            SoundController.Instance.PlaySoundByKey(423002);
        var blows = SoundManager.Instance.Effects.Count;
        SoundController.Instance.PlaySoundByKey(423108);
        Assert.Equal(blows + 1, SoundManager.Instance.Effects.Count);
    }

    [Fact]
    public void The_same_music_goes_on_and_other_music_takes_its_place()
    {
        _manager.PlayBGM(Music("lobby"), 0.6f);
        var playing = _manager.Music[1];
        Assert.Same(_manager.Music[0], _manager.PlayBGM(Music("lobby")));
        Assert.Same(playing, _manager.Music[1]);
        _manager.PlayBGM(Music("title"));
        Assert.Equal((2, "Sounds/title"), (_manager.Music.Count, _manager.Music[1].source.Clip!.Name));
        Assert.False(playing.source.Alive());
        _manager.StopBgmAll();
        Assert.Single(_manager.Music);
    }

    [Fact]
    public void Switches_silence_what_plays_and_give_it_back()
    {
        var soft = _manager.PlaySfx(_hit, 0.5f, loop: true)!;
        _manager.SetSfxOnOff(false);
        Assert.Equal(0, soft.source.Volume);
        _manager.SetSFXVolume(0.8f);
        _manager.SetSfxOnOff(true);
        Assert.Equal(0.4f, soft.source.Volume);
    }

    [Fact]
    public void A_sound_on_an_object_waits_a_frame_and_its_loop_ends_with_it()
    {
        var fire = new SceneObject("fire", active: false);
        fire.Add(new SoundPlayer_clip { clip = _hit, playData = new SoundPlayData { loop = true } });
        fire.SetActive(true);
        fire.SetActive(false);
        HeadlessHost.Frames(2);
        Assert.Single(_manager.Effects);
        fire.SetActive(true);
        HeadlessHost.Frames(2);
        Assert.Equal(2, _manager.Effects.Count);
        fire.SetActive(false);
        Assert.Single(_manager.Effects);

        new SceneObject("unknown").Add(new SoundPlayer_key { soundKey = -1 });
        new SceneObject("spark").Add(new SoundPlayer_clip { clip = _hit, playData = new SoundPlayData { volume = 0.5f } });
        HeadlessHost.Frames(4);
        Assert.Equal(2, _manager.Effects.Count);
        Assert.Contains("-1", Assert.Single(_log.Lines));
        _log.Lines.Clear();

        new SceneObject("empty").Add<SoundPlayer_randomClip>().Validate();
        Assert.Equal(["clip이 비어있습니다.\npath: /empty"], _log.Lines);
    }

    [Fact]
    public void A_crowd_makes_only_so_much_noise()
    {
        Table.LoadPlain(static name => name switch
        {
            "sound" => """{"list":[{"key_number":1,"res":"boss_warning","volume":50,"category":"monster_hit"},{"key_number":2,"res":"boss_warning"},{"key_number":3,"volume":9}]}""",
            "sound_category" => """{"list":[{"name":"monster_hit","max":3}]}""",
            _ => null,
        });
        var sounds = SoundController.Instance;
        foreach (var key in new[] { 0, 2, 3, 1, 1, 1, 1 })
            sounds.PlaySoundByKey(key);
        Assert.Equal((4, 0.5f), (_manager.Effects.Count, _manager.Effects[1].source.Volume));
        Time.Scale = 0;
        HeadlessHost.Run(_hit.Seconds + 0.1f);
        Assert.False(SoundCategoryController.Instance.TryAddCategory(ESoundCategory.monster_hit, 1));
        Time.Scale = 1;
        HeadlessHost.Run(_hit.Seconds + 0.1f);
        Assert.True(SoundCategoryController.Instance.TryAddCategory(ESoundCategory.monster_hit, 1));
        Assert.Throws<KeyNotFoundException>(() => sounds.PlaySoundByKey(99));
        BattleSound.Gate.Play(); // a sound that is missing from the table must not throw
    }
}
