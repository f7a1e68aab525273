/*
 * Covers the typed preference wrappers, which read a key with a default and store what is assigned
 * to Value. Each test works in a temporary player folder that Dispose removes, so no values carry
 * over. Preferences.Reload plays the part of a restart between writing and reading.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Core;

public sealed class PreferenceTests : IDisposable
{
    private readonly TemporaryPlayerFolder _folder = new();

    public void Dispose() => _folder.Dispose();

    [Fact]
    public void Preferences_of_every_type_survive_a_restart()
    {
        var whole = new PlayerPrefsInt("int", 4);
        var flag = new PlayerPrefsBool("bool", true);
        var big = new PlayerPrefsLong("long", 9);
        var text = new PlayerPrefsString("text", "none");
        var real = new PlayerPrefsFloat("float", 0.5f);
        var rank = new PlayerPrefsEnum<ERank>("rank", ERank.Good);
        Assert.Equal((4, true, 9L, "none", 0.5f, ERank.Good), (whole, flag, big, text, real, rank.Value));
        // Reading a default must not store it.
        Assert.False(Preferences.Has("int") || Preferences.Has("bool"));

        (whole.Value, flag.Value, big.Value, text.Value, real.Value, rank.Value) = (5, false, long.MaxValue, "불", 1f, ERank.Epic);
        Preferences.Reload();
        // The defaults given here differ from the stored values, so a lost value would show.
        Assert.Equal((5, false, long.MaxValue), (new PlayerPrefsInt("int"), new PlayerPrefsBool("bool", true), new PlayerPrefsLong("long")));
        Assert.Equal(("불", 1f, ERank.Epic), (new PlayerPrefsString("text"), new PlayerPrefsFloat("float"), new PlayerPrefsEnum<ERank>("rank", ERank.Good).Value));

        whole.Reset();
        // Reset removes the key instead of storing the default.
        Assert.Equal((4, false), (whole, Preferences.Has("int")));
    }

    [Fact]
    public void Invalid_values_give_the_default_or_throw()
    {
        // A stored 2 is neither true nor a reason to use the default: it reads as false.
        Preferences.SetInt("bool", 2);
        Preferences.SetText("rank", "epic");
        Preferences.SetText("long", "many");
        Assert.False(new PlayerPrefsBool("bool", true));
        // Names are matched with their case, so "epic" falls back to Good.
        Assert.Equal(ERank.Good, new PlayerPrefsEnum<ERank>("rank", ERank.Good).Value);
        // The constructor itself reads the value and throws.
        Assert.Throws<FormatException>(() => new PlayerPrefsLong("long"));
    }
}
