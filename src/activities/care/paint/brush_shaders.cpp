// Brushes for painting into render textures.
#include "engine/graphics/shader.h"

namespace Plumo {

namespace {

// Red shows the base colour, green the highlight and blue the outline; all come multiplied by their alpha.
constexpr std::string_view THREE_COLORS = R"(
    vec4 parts = Picture();
    float sum = max(parts.r + parts.g + parts.b, 1e-4);
    vec4 mixed = (_BaseColor * parts.r + _HighlightColor * parts.g + _OutlineColor * parts.b) / sum;
    color = mixed * parts.a * v_Tint;)";

const engine::Shader::Data SHADERS[] = {
    {"Plumo Studios/Drawing Brushes/Standard", "int _SrcBlend = 1, int _DstBlend = 3",
     "color = Picture() * v_Tint;"},
    {"Plumo Studios/Drawing Brushes/Highlighted Color",
     "color _HighlightColor, color _BaseColor, color _OutlineColor, int _SrcBlend = 1, int _DstBlend = 3",
     THREE_COLORS},
    // Paints only where the zone picture, laid over the whole target, has the current green. Its pixels are read as they
    // are, however large the target: a blend of two greens at a border would belong to no zone. (The picture itself has
    // to be drawn without soft edges, too.) Black and transparent pixels, the lines between the zones, take no paint.
    {"Plumo Studios/Drawing Brushes/Zones",
     "texture _SrcTex, float _TexWidth, float _TexHeight, float _CurrentZone, int _SrcBlend = 1, int "
     "_DstBlend = 3",
     "ivec2 size = textureSize(_SrcTex, 0);\n"
     "vec2 uv = v_World.xy / vec2(max(_TexWidth, 1.0), max(_TexHeight, 1.0));\n"
     "vec4 zone = texelFetch(_SrcTex, clamp(ivec2(floor(uv * vec2(size))), ivec2(0), size - 1), 0);\n"
     "bool isInside = min(zone.g, zone.a) > 0.0 && abs(zone.g - _CurrentZone) < 0.5 / 255.0;\n"
     "color = isInside ? Picture() * v_Tint : vec4(0.0);"},
};

} // namespace

} // namespace Plumo
