/*
 * Tests playback from SoundManager's sources up to table-driven sounds, components and category
 * limits. The source lists serve as evidence: the first entry of each is permanent, and further
 * entries exist only while a separate sound is playing. The constructor mounts the content before
 * it looks up a sound, and switches music and effects on, since muting would change the volumes
 * compared here. Time passes only through HeadlessHost, and RunFor counts unscaled seconds.
 */
using Bramwick.Sounds;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Core;

public sealed class SoundTests : IDisposable
{
    private readonly LogRecorder _log = new();
    private readonly SoundManager _manager;
    private readonly SoundData _sound;

    public SoundTests()
    {
        GameContent.MountContent();
        HeadlessHost.Reset();
        _manager = SoundManager.Instance;
        _manager.SetBgmOnOff(true);
        _manager.SetSfxOnOff(true);
        _sound = Assets.GetSound("Sounds/boss_warning")!;
    }

    public void Dispose() => _log.Dispose();

    private static SoundData LoadMusic(string name) => ResourceManager.LoadAsset<SoundData>("Sounds/" + name)!;

    [Fact]
    public void Effects_at_full_volume_share_a_source_and_others_get_a_temporary_one()
    {
        Assert.Same(_manager.EffectSources[0], _manager.PlaySfx(_sound));
        Assert.Single(_manager.EffectSources);
        // Another volume can't be applied to the shared source without changing its other sounds,
        // so this one gets its own, which is removed after the clip ends.
        var quietSource = _manager.PlaySfx(_sound, 0.5f)!;
        Assert.Equal((2, 0.5f), (_manager.EffectSources.Count, quietSource.source.Volume));
        HeadlessHost.RunFor(_sound.Duration + 0.2f);
        Assert.Single(_manager.EffectSources);
        Assert.Null(_manager.PlaySfx(null));
    }

    [Fact]
    public void At_double_speed_sounds_still_play_to_their_end()
    {
        // After 0.8 durations, 1.6 durations of scaled time have passed. The source must still
        // exist, so its end may not be measured in scaled time.
        Time.Scale = 2;
        var quietSource = _manager.PlaySfx(_sound, 0.5f)!;
        HeadlessHost.RunFor(_sound.Duration * 0.8f);
        Assert.True(quietSource.IsPlaying);
        _manager.AllPause();
        // A pause must also stop the countdown to removal, even for twice the duration.
        HeadlessHost.RunFor(_sound.Duration * 2);
        Assert.Equal(2, _manager.EffectSources.Count);
        _manager.AllResume();
        HeadlessHost.RunFor(_sound.Duration);
        Assert.Single(_manager.EffectSources);
    }

    /// <summary>Repeated pickups play their clips in ascending, then in descending order. A combo stays on the last clip.</summary>
    [Theory]
    [InlineData("pick_exp", true)]
    [InlineData("combo", false)]
    public void Repeated_sounds_play_their_clips_up_and_down_or_stay_on_the_last(string name, bool isReversing)
    {
        var sound = Assets.GetSound("Sounds/" + name)!;
        var steps = new List<int>();
        // Three times the number of clips is enough to reach the last one and see what follows.
        for (var i = 0; i < 3 * sound.Clips.Count; i++)
        {
            // The short gap keeps the series going; the 2 seconds further down end it.
            HeadlessHost.RunFor(0.2f);
            steps.Add(sound.Clips.ToList().IndexOf(ClipSelector.Choose(sound).Name));
        }
        Assert.Equal((0, sound.Clips.Count - 1), (steps[0], steps.Max()));
        // Distances between neighbouring steps tell the patterns apart. With three clips, 0 1 2 1
        // 0 only has distance 1, while 0 1 2 2 2 also has 0.
        Assert.Equal(isReversing ? [1] : [0, 1], steps.Zip(steps.Skip(1), static (from, to) => Math.Abs(to - from)).Distinct().Order());
        HeadlessHost.RunFor(2);
        // After the pause the sound itself is returned, which is its own first clip.
        Assert.Same(sound, ClipSelector.Choose(sound));
    }

    /// <summary>The sound of a monster's attack is a warning, so the limit for hit sounds must not suppress it.</summary>
    [Fact]
    public void The_sound_of_a_monsters_attack_plays_in_addition_to_many_hits_of_the_hero()
    {
        GameContent.Load();
        for (var i = 0; i < 30; i++)
            SoundController.Instance.PlaySoundByKey(423002);
        // Counted after the hits, because it doesn't matter here how many of them got a source.
        var sourceCount = SoundManager.Instance.EffectSources.Count;
        SoundController.Instance.PlaySoundByKey(423108);
        Assert.Equal(sourceCount + 1, SoundManager.Instance.EffectSources.Count);
    }

    [Fact]
    public void Playing_the_same_music_continues_it_and_other_music_replaces_it()
    {
        _manager.PlayBGM(LoadMusic("lobby"), 0.6f);
        // Entry 0 is the permanent source, so the running music is entry 1.
        var playing = _manager.MusicSources[1];
        // The same music must not restart, which is why entry 1 has to remain the same object.
        Assert.Same(_manager.MusicSources[0], _manager.PlayBGM(LoadMusic("lobby")));
        Assert.Same(playing, _manager.MusicSources[1]);
        _manager.PlayBGM(LoadMusic("title"));
        Assert.Equal((2, "Sounds/title"), (_manager.MusicSources.Count, _manager.MusicSources[1].source.Clip!.Name));
        Assert.False(playing.source.IsAlive());
        _manager.StopBgmAll();
        Assert.Single(_manager.MusicSources);
    }

    [Fact]
    public void Muting_affects_playing_sounds_and_can_be_undone()
    {
        // Looping keeps the source alive throughout the test.
        var quietSource = _manager.PlaySfx(_sound, 0.5f, loop: true)!;
        _manager.SetSfxOnOff(false);
        Assert.Equal(0, quietSource.source.Volume);
        _manager.SetSFXVolume(0.8f);
        _manager.SetSfxOnOff(true);
        // The volume set while muted takes effect now: 0.5 * 0.8 = 0.4.
        Assert.Equal(0.4f, quietSource.source.Volume);
    }

    [Fact]
    public void The_sound_of_an_object_starts_a_frame_later_and_its_loop_ends_with_the_object()
    {
        var fire = new SceneObject("fire", active: false);
        fire.Add(new SoundPlayer_clip { clip = _sound, playData = new SoundPlayData { loop = true } });
        fire.SetActive(true);
        // Switched off before the delayed start, the object must not play at all.
        fire.SetActive(false);
        HeadlessHost.RunFrames(2);
        Assert.Single(_manager.EffectSources);
        fire.SetActive(true);
        HeadlessHost.RunFrames(2);
        Assert.Equal(2, _manager.EffectSources.Count);
        fire.SetActive(false);
        // The loop ends at once, without another frame.
        Assert.Single(_manager.EffectSources);

        // An unknown key on a component is logged, not thrown.
        new SceneObject("unknown").Add(new SoundPlayer_key { soundKey = -1 });
        new SceneObject("spark").Add(new SoundPlayer_clip { clip = _sound, playData = new SoundPlayData { volume = 0.5f } });
        HeadlessHost.RunFrames(4);
        // Only the spark adds a source.
        Assert.Equal(2, _manager.EffectSources.Count);
        Assert.Contains("-1", Assert.Single(_log.Lines));
        // Cleared so that the last check sees nothing but the message from Validate.
        _log.Lines.Clear();

        new SceneObject("empty").Add<SoundPlayer_randomClip>().Validate();
        Assert.Equal(["clip이 비어있습니다.\npath: /empty"], _log.Lines);
    }

    [Fact]
    public void The_number_of_simultaneous_sounds_per_category_is_limited()
    {
        // Key 1 is limited to 3 at a time, key 2 has no volume or category, and key 3 has no clip.
        // Volumes are percentages, so 50 becomes 0.5.
        Table.LoadFromJson(static name => name switch
        {
            "sound" => """{"list":[{"key_number":1,"res":"boss_warning","volume":50,"category":"monster_hit"},{"key_number":2,"res":"boss_warning"},{"key_number":3,"volume":9}]}""",
            "sound_category" => """{"list":[{"name":"monster_hit","max":3}]}""",
            _ => null,
        });
        var sounds = SoundController.Instance;
        foreach (var key in new[] { 0, 2, 3, 1, 1, 1, 1 })
            sounds.PlaySoundByKey(key);
        // Keys 0 and 3 play nothing, key 2 uses the shared source, and three of the four plays of
        // key 1 get their own: 1 + 3 = 4.
        Assert.Equal((4, 0.5f), (_manager.EffectSources.Count, _manager.EffectSources[1].source.Volume));
        // Places in a category are freed in scaled time, so with time stopped the category stays
        // full even after the clip's duration.
        Time.Scale = 0;
        HeadlessHost.RunFor(_sound.Duration + 0.1f);
        Assert.False(SoundCategoryController.Instance.TryAddCategory(ESoundCategory.monster_hit, 1));
        Time.Scale = 1;
        HeadlessHost.RunFor(_sound.Duration + 0.1f);
        Assert.True(SoundCategoryController.Instance.TryAddCategory(ESoundCategory.monster_hit, 1));
        // Key 0 is silently skipped, but any other key missing from the table throws.
        Assert.Throws<KeyNotFoundException>(() => sounds.PlaySoundByKey(99));
        BattleSound.Gate.Play(); // a sound that is missing from the table must not throw
    }
}
