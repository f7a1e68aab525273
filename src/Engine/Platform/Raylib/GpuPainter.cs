using System.Numerics;
using System.Runtime.InteropServices;
using System.Text;
using Raylib_cs;

namespace Emberwatch.Engine;

/// <summary>Draws a <see cref="DrawList"/> with OpenGL: one upload of all vertices, one draw call for each batch.</summary>
internal sealed unsafe class GpuPainter
{
    /// <summary>The maximum for 16-bit vertex indices, with four vertices per quad.</summary>
    private const int QuadsPerMesh = 16384;

    /// <summary>Number of vertex buffer sets, used in turn: the GPU may still read those of the previous frames.</summary>
    private const int FramesInFlight = 3;

    private readonly GpuAtlasPages _atlasPages = new();
    private readonly List<(uint Array, uint Buffer)> _meshes = [];
    private readonly uint _indexBuffer;
    private readonly uint _singlePageShader, _multiPageShader, _materialShader;
    private readonly int _regionUniform, _maskRegionUniform, _textureOffsetsUniform, _fillColorUniform, _hasMaskUniform;
    private int _nextMesh;

    public GpuPainter()
    {
        _singlePageShader = CreateProgram(Shaders.SinglePageFragmentShader, 1);
        _multiPageShader = CreateProgram(Shaders.MultiPageFragmentShader, Batch.MaxPages);
        _materialShader = CreateProgram(Shaders.MaterialFragmentShader, 2);
        (_regionUniform, _maskRegionUniform, _textureOffsetsUniform, _fillColorUniform, _hasMaskUniform) =
            (GetUniformLocation(_materialShader, "region"), GetUniformLocation(_materialShader, "maskRegion"), GetUniformLocation(_materialShader, "offsets"), GetUniformLocation(_materialShader, "fill"), GetUniformLocation(_materialShader, "masked"));

        var indices = new ushort[QuadsPerMesh * 6];
        for (var quad = 0; quad < QuadsPerMesh; quad++)
            for (var i = 0; i < 6; i++)
                indices[quad * 6 + i] = (ushort)(quad * 4 + (i < 3 ? i : (i - 1) % 4)); // two triangles: 0 1 2, 2 3 0
        fixed (ushort* data = indices)
            _indexBuffer = Rlgl.LoadVertexBufferElement(data, indices.Length * sizeof(ushort), false);
    }

    public void Draw(DrawList list, WindowViewport viewport)
    {
        Rlgl.Viewport(viewport.X, viewport.Y, viewport.Width, viewport.Height);
        Rlgl.SetBlendMode(BlendMode.AlphaPremultiply);
        Rlgl.DisableBackfaceCulling();
        Rlgl.DisableDepthTest();
        Rlgl.EnableScissorTest();

        var firstMesh = Upload(list.Vertices);
        var (mesh, program) = (-1, 0u);
        foreach (ref readonly var batch in list.Batches)
        {
            if (batch.Count == 0)
                continue;
            SetScissor(batch.ClipRect, viewport);
            var neededProgram = batch.Material is not null && batch.Sprite is not null ? _materialShader : batch.PageCount < 2 ? _singlePageShader : _multiPageShader;
            if (program != neededProgram)
                Rlgl.EnableShader(program = neededProgram);
            for (var i = 0; i < batch.PageCount; i++)
            {
                Rlgl.ActiveTextureSlot(i);
                Rlgl.EnableTexture(_atlasPages.GetTexture(batch.Pages[i]));
            }
            if (program == _materialShader)
                ApplyMaterial(batch.Material!, batch.Sprite!);
            for (var first = batch.First; first < batch.First + batch.Count;)
            {
                var count = Math.Min(batch.First + batch.Count - first, QuadsPerMesh - first % QuadsPerMesh);
                if (mesh != first / QuadsPerMesh)
                    Rlgl.EnableVertexArray(_meshes[(firstMesh + (mesh = first / QuadsPerMesh)) % _meshes.Count].Array);
                Rlgl.DrawVertexArrayElements(first % QuadsPerMesh * 6, count * 6, null);
                first += count;
            }
        }

        Rlgl.DisableVertexArray();
        Rlgl.DisableShader();
        Rlgl.ActiveTextureSlot(0);
        Rlgl.DisableTexture();
        Rlgl.DisableScissorTest();
        Rlgl.SetBlendMode(BlendMode.Alpha);
        _atlasPages.UpdatePages();
    }

    /// <summary>Copies the vertices into the next free meshes. Returns the index of the first mesh.</summary>
    private int Upload(ReadOnlySpan<Vertex> vertices)
    {
        var meshCount = (vertices.Length / 4 + QuadsPerMesh - 1) / QuadsPerMesh;
        while (_meshes.Count < meshCount * FramesInFlight)
            _meshes.Add(CreateMesh());
        var first = _nextMesh % Math.Max(1, _meshes.Count);
        for (var i = 0; i < meshCount; i++)
        {
            var part = vertices.Slice(i * QuadsPerMesh * 4, Math.Min(QuadsPerMesh * 4, vertices.Length - i * QuadsPerMesh * 4));
            fixed (Vertex* data = part)
                Rlgl.UpdateVertexBuffer(_meshes[(first + i) % _meshes.Count].Buffer, data, part.Length * sizeof(Vertex), 0);
        }
        _nextMesh = first + meshCount;
        return first;
    }

    private (uint, uint) CreateMesh()
    {
        var array = Rlgl.LoadVertexArray();
        Rlgl.EnableVertexArray(array);
        var buffer = Rlgl.LoadVertexBuffer(null, QuadsPerMesh * 4 * sizeof(Vertex), true);
        DefineVertexAttribute(0, 2, Rlgl.FLOAT, nameof(Vertex.Position));
        DefineVertexAttribute(1, 2, Rlgl.FLOAT, nameof(Vertex.TextureCoordinates));
        DefineVertexAttribute(2, 4, Rlgl.UNSIGNED_BYTE, nameof(Vertex.Color));
        DefineVertexAttribute(3, 4, Rlgl.UNSIGNED_BYTE, nameof(Vertex.Effects));
        Rlgl.EnableVertexBufferElement(_indexBuffer);
        Rlgl.DisableVertexArray();
        return (array, buffer);
    }

    private static void DefineVertexAttribute(uint location, int componentCount, int type, string field)
    {
        Rlgl.SetVertexAttribute(location, componentCount, type, type == Rlgl.UNSIGNED_BYTE, sizeof(Vertex), (int)Marshal.OffsetOf<Vertex>(field));
        Rlgl.EnableVertexAttribute(location);
    }

    private static void SetScissor(Rect clip, WindowViewport viewport)
    {
        var scale = viewport.PixelRatio;
        var (left, bottom) = ((int)MathF.Round(clip.X * scale), (int)MathF.Round(clip.Y * scale));
        var (right, top) = ((int)MathF.Round(clip.Max.X * scale), (int)MathF.Round(clip.Max.Y * scale));
        Rlgl.Scissor(viewport.X + left, viewport.Y + bottom, right - left, top - bottom);
    }

    private void ApplyMaterial(Material material, Sprite sprite)
    {
        var mask = material.Mask;
        var fill = material.FillColor;
        SetUniform(_regionUniform, new Vector4(sprite.TextureLeft, sprite.TextureBottom, sprite.TextureRight, sprite.TextureTop));
        SetUniform(_maskRegionUniform, mask is null ? default : new Vector4(mask.TextureLeft, mask.TextureBottom, mask.TextureRight, mask.TextureTop));
        SetUniform(_textureOffsetsUniform, new Vector4(material[Material.UOffset], material[Material.VOffset], material[Material.MaskUOffset], material[Material.MaskVOffset]));
        SetUniform(_fillColorUniform, new Vector4(fill.R, fill.G, fill.B, material[Material.FillPhase]));
        var masked = mask is null ? 0f : 1f;
        Rlgl.SetUniform(_hasMaskUniform, &masked, (int)ShaderUniformDataType.Float, 1);
    }

    private static void SetUniform(int uniform, Vector4 value) => Rlgl.SetUniform(uniform, &value, (int)ShaderUniformDataType.Vec4, 1);

    private static uint CreateProgram(string fragmentCode, int pageCount)
    {
        uint program;
        fixed (byte* vertexText = Encoding.ASCII.GetBytes(Shaders.VertexShader + '\0'), fragmentText = Encoding.ASCII.GetBytes(fragmentCode + '\0'))
            program = Rlgl.LoadShaderCode((sbyte*)vertexText, (sbyte*)fragmentText);
        Rlgl.EnableShader(program);
        for (var i = 0; i < pageCount; i++)
            Rlgl.SetUniform(GetUniformLocation(program, $"page{i}"), &i, (int)ShaderUniformDataType.Int, 1);
        Rlgl.DisableShader();
        return program;
    }

    private static int GetUniformLocation(uint program, string name)
    {
        fixed (byte* text = Encoding.ASCII.GetBytes(name + '\0'))
            return Rlgl.GetLocationUniform(program, (sbyte*)text);
    }
}
