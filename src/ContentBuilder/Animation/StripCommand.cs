using System.Globalization;
using Emberwatch.Engine;
using SkiaSharp;

namespace Emberwatch.ContentBuilder;

/// <summary>
/// Saves an image with the frames of animation clips, one row per clip. A darker area at the bottom of each frame
/// shows the ground, to check whether the feet touch it.
/// </summary>
/// <param name="frameCount">Number of frames for each clip.</param>
/// <param name="frameSize">Width and height of each frame in pixels.</param>
/// <param name="fillFraction">Size of the character, as a fraction of the frame.</param>
internal sealed class StripCommand(int frameCount, int frameSize, float fillFraction) : IDisposable
{
    private static readonly SKColor BackgroundColor = new(0x5d, 0x8a, 0x4a);
    private static readonly SKColor GroundColor = new(0x4b, 0x74, 0x3e);
    private readonly SpritePainter _painter = new();

    /// <param name="args">Arguments of the command line: output file, rigs, clips, then options.</param>
    public static int Run(string[] args)
    {
        var options = args.Skip(3).Chunk(2).Where(pair => pair.Length == 2).ToDictionary(pair => pair[0], pair => pair[1]);
        string GetOption(string name, string defaultValue) => options.GetValueOrDefault("--" + name, defaultValue);
        using var strip = new StripCommand(
            int.Parse(GetOption("frames", "10"), CultureInfo.InvariantCulture),
            int.Parse(GetOption("cell", "160"), CultureInfo.InvariantCulture),
            float.Parse(GetOption("fill", "0.62"), CultureInfo.InvariantCulture));

        var rows = new List<(RigData Rig, string[] Clips)>();
        foreach (var name in args[1].Split(','))
            foreach (var clip in args[2].Split(','))
                foreach (var hold in GetOption("hold", "").Split(','))
                    if (CreateRow(name, clip, hold) is { } row)
                    {
                        rows.Add(row);
                        Console.WriteLine($"{rows.Count,3} {name} {clip} {hold}");
                    }

        if (rows.Count == 0)
        {
            Console.Error.WriteLine("None of these rigs has any of these clips.");
            return 1;
        }

        strip.Save(args[0], rows);
        return 0;
    }

    public void Dispose() => _painter.Dispose();

    /// <param name="hold">
    /// Weapon and the clip to play with it, such as "whip:Attack". Several weapons are separated by "+". Empty for no weapon.
    /// </param>
    private static (RigData Rig, string[] Clips)? CreateRow(string name, string clip, string hold)
    {
        if (Assets.GetRig(name) is not { } rig || !rig.Clips.ContainsKey(clip))
            return null;
        var clips = new List<string> { clip };
        foreach (var held in hold.Split('+', StringSplitOptions.RemoveEmptyEntries))
        {
            if (held.Split(':') is not [var weapon, var action] || Assets.GetRig("Weapons/" + weapon) is not { } weaponRig || !weaponRig.Clips.ContainsKey(action))
                return null;
            rig = rig.WithWeapon(weaponRig);
            clips.Add(action);
        }

        return (rig, [.. clips]);
    }

    private void Save(string path, List<(RigData Rig, string[] Clips)> rows)
    {
        using var bitmap = new SKBitmap(frameCount * frameSize, rows.Count * frameSize);
        using var canvas = new SKCanvas(bitmap);
        canvas.Clear(BackgroundColor);
        for (var row = 0; row < rows.Count; row++)
            Draw(canvas, row, rows[row].Rig, rows[row].Clips);
        using var file = File.Create(path);
        bitmap.Encode(file, SKEncodedImageFormat.Png, 100);
    }

    private void Draw(SKCanvas canvas, int row, RigData rig, string[] clips)
    {
        using var ground = new SKPaint { Color = GroundColor };
        canvas.DrawRect(0, (row + 0.86f) * frameSize, frameCount * frameSize, frameSize * 0.14f, ground);

        // A looping clip ends in the pose in which it starts. Space the frames so that this pose isn't drawn twice.
        var clip = rig.Clips[clips[^1]].Data;
        var steps = clip.Loop ? frameCount : frameCount - 1;
        for (var frame = 0; frame < frameCount; frame++)
        {
            var player = new RigPlayer(rig);
            for (var layer = 0; layer < clips.Length; layer++)
                player.Play(clips[layer], layer, clip.Length * frame / steps);
            player.UpdatePose();

            canvas.Save();
            canvas.ClipRect(SKRect.Create(frame * frameSize, row * frameSize, frameSize, frameSize));
            canvas.Translate((frame + 0.5f) * frameSize, (row + 0.86f) * frameSize);
            canvas.Scale(frameSize * fillFraction / Math.Max(rig.Size.X, rig.Size.Y));
            Draw(canvas, player);
            canvas.Restore();
        }
    }

    private void Draw(SKCanvas canvas, RigPlayer player)
    {
        foreach (var index in player.DrawingOrder)
        {
            var part = player.Rig.Parts[index];
            var frame = player.Transforms[index];
            if (part.Sprite == null || frame.Alpha <= 0)
                continue;
            var m = frame.Matrix;
            canvas.Save();
            canvas.Concat(new SKMatrix(m.M11, -m.M21, m.M31, -m.M12, m.M22, -m.M32, 0, 0, 1)); // in Skia, y points down
            _painter.Draw(canvas, part.Sprite, part.Pivot, frame.Alpha);
            canvas.Restore();
        }
    }
}
