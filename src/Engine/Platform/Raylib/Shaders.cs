namespace Emberwatch.Engine;

/// <summary>
/// The GLSL shaders. <see cref="QuadRasterizer"/> does the same on the CPU for images drawn without a GPU, so always change both.
/// </summary>
internal static class Shaders
{
    public const string VertexShader = """
        #version 330
        layout(location = 0) in vec2 position;
        layout(location = 1) in vec2 texCoord;
        layout(location = 2) in vec4 color;
        layout(location = 3) in vec4 effects;
        out vec2 uv;
        out vec4 tint;
        flat out vec3 colorEffects;
        flat out int slot;
        void main() {
            uv = texCoord;
            tint = color;
            colorEffects = effects.xyz;
            slot = int(effects.w * 255.0 + 0.5);
            gl_Position = vec4(position / vec2(360.0, 640.0) - 1.0, 0.0, 1.0);
        }
        """;

    private const string CommonFragmentCode = """
        #version 330
        in vec2 uv;
        in vec4 tint;
        flat in vec3 colorEffects;
        flat in int slot;
        out vec4 result;

        vec4 shade(vec4 texel) {
            vec4 color = texel * tint;
            color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), colorEffects.y);
            color.rgb = mix(color.rgb, color.aaa, colorEffects.x);
            color.a *= 1.0 - colorEffects.z;
            return color;
        }

        """;

    /// <summary>Fragment shader for batches that use a single atlas page.</summary>
    public const string SinglePageFragmentShader = CommonFragmentCode + """
        uniform sampler2D page0;
        void main() { result = shade(slot == 0 ? texture(page0, uv) : vec4(1.0)); }
        """;

    /// <summary>
    /// Fragment shader for batches that use several atlas pages. Each pixel samples only the page that its quad's slot refers to.
    /// </summary>
    public const string MultiPageFragmentShader = CommonFragmentCode + """
        uniform sampler2D page0; uniform sampler2D page1; uniform sampler2D page2; uniform sampler2D page3;
        uniform sampler2D page4; uniform sampler2D page5; uniform sampler2D page6; uniform sampler2D page7;
        void main() {
            vec4 texel = vec4(1.0);
            if (slot < 4) {
                if (slot < 2) { if (slot == 0) texel = texture(page0, uv); else texel = texture(page1, uv); }
                else { if (slot == 2) texel = texture(page2, uv); else texel = texture(page3, uv); }
            } else if (slot < 8) {
                if (slot < 6) { if (slot == 4) texel = texture(page4, uv); else texel = texture(page5, uv); }
                else { if (slot == 6) texel = texture(page6, uv); else texel = texture(page7, uv); }
            }
            result = shade(texel);
        }
        """;

    /// <summary>
    /// Fragment shader for sprites with a material. "region" and "maskRegion" are texture coordinates: left, bottom, right, top.
    /// </summary>
    public const string MaterialFragmentShader = CommonFragmentCode + """
        uniform sampler2D page0;
        uniform sampler2D page1;
        uniform vec4 region;
        uniform vec4 maskRegion;
        uniform vec4 offsets;
        uniform vec4 fill;
        uniform float masked;

        vec2 scroll(vec2 at, vec2 by) { return by == vec2(0.0) ? at : fract(at + by); }

        void main() {
            vec2 size = region.zw - region.xy;
            vec2 inside = (uv - region.xy) / size;
            vec2 dx = dFdx(uv), dy = dFdy(uv);
            vec4 texel = textureGrad(page0, region.xy + size * scroll(inside, offsets.xy), dx, dy);
            texel.rgb = mix(texel.rgb, fill.rgb * texel.a, fill.a);
            if (masked > 0.5)
                texel *= textureGrad(page1, maskRegion.xy + (maskRegion.zw - maskRegion.xy) * scroll(inside, offsets.zw), dx, dy).a;
            result = shade(texel);
        }
        """;
}
