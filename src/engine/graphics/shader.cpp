#include "engine/graphics/shader.h"

#include <algorithm>
#include <string>
#include <unordered_map>

namespace engine {

namespace {

// A bright band that leans a little, added where the picture is.
constexpr std::string_view SHINE = R"(
    color = Picture() * v_Tint;
    float distance = abs(v_Uv2.x + 0.25 * (v_Uv2.y - 0.5) - _ShineLocation);
    float band = 1.0 - smoothstep(0.0, max(_ShineWidth, 1e-4) * 0.5, distance);
    color.rgb = mix(color.rgb, vec3(color.a), max(band * 0.6, _FlashAmount));)";

constexpr std::string_view PLAIN = "color = Picture() * v_Tint;";

const Shader::Data SHADERS[] = {
    {"Sprite", "", PLAIN},
    {"Unlit/Transparent", "", PLAIN},

    // For stencil masks: draws nothing where the picture is transparent.
    {"Stencil Mask", "", "if (Picture().a < 0.5) discard;\ncolor = vec4(0.0);"},

    {"Shine", "float _ShineLocation, float _ShineWidth, float _FlashAmount", SHINE},
    // Colours by brightness: that of the picture is looked up in a strip of colours.
    {"Ramp", "texture _RampTex",
     "vec4 picture = Picture();\n"
     "float light = picture.a > 0.0 ? dot(picture.rgb / picture.a, vec3(0.299, 0.587, 0.114)) : 0.0;\n"
     "color = texture(_RampTex, vec2(light, 0.5)) * picture.a * v_Tint;"},
    {"Two Colors", "color _HighlightColor, color _BaseColor",
     "vec4 picture = Picture();\n"
     "float light = picture.a > 0.0 ? dot(picture.rgb / picture.a, vec3(0.299, 0.587, 0.114)) : 0.0;\n"
     "vec4 mixed = mix(_BaseColor, _HighlightColor, light);\n"
     "color = vec4(mixed.rgb * mixed.a, mixed.a) * picture.a * v_Tint;"},
    // The picture only where the mask is, such as an icon in a round frame. The mask lies over the whole mesh, wherever
    // in an atlas the picture comes from.
    {"Masked", "texture _SrcTex", "color = Picture() * texture(_SrcTex, v_Uv2).a * v_Tint;"},
    // Puzzle pieces: the second coordinates place the picture, the first ones the piece's outline.
    {"Piece", "texture _SrcTex", "color = texture(_MainTex, v_Uv2) * texture(_SrcTex, v_Uv).a * v_Tint;"},

    // A picture under a painted texture: where that is white the picture is hidden, where it is black it shows. "Bitten"
    // has a sharp edge at any size, halfway through the brush's soft one, and a shade along it.
    {"Painted Over", "texture _SrcTex", "color = texture(_SrcTex, v_Uv2) * v_Tint * (1.0 - Picture().r);"},
    {"Bitten", "texture _SrcTex",
     "float gone = Picture().r, edge = max(fwidth(gone), 1e-3);\n"
     "color = texture(_SrcTex, v_Uv2) * v_Tint * clamp((0.5 - gone) / edge + 0.5, 0.0, 1.0);\n"
     "color.rgb *= 1.0 - 0.4 * smoothstep(0.05, 0.5, gone);"},
};

} // namespace

std::shared_ptr<const Shader> Shader::Find(std::string_view name) {
    static const auto shaders = [] {
        std::unordered_map<std::string_view, std::shared_ptr<const Shader>> made;
        for (const Data* data : Data::All())
            made[data->Name] = std::shared_ptr<const Shader>(new Shader(*data));
        return made;
    }();
    const auto found = shaders.find(name);
    return found == shaders.end() ? nullptr : found->second;
}

bool Shader::HasProperty(std::string_view name) const {
    if (name == "_Color" || name == "_MainTex") return true;
    for (const Property& property : m_Properties)
        if (property.Name == name) return true;
    return false;
}

Shader::Shader(const Data& data)
    : m_Data(data)
    , m_UsesUv2(data.Body.find("v_Uv2") != data.Body.npos)
    , m_HasOwnBlending(data.Properties.find("_DstBlend") != data.Properties.npos)
    , m_IsPlain(data.Body == PLAIN && !m_HasOwnBlending) {
    // "float _Top, int _SrcBlend = 1"
    std::string_view rest = data.Properties;
    const auto word = [&rest] {
        rest.remove_prefix(std::min(rest.find_first_not_of(" ,"), rest.size()));
        const std::string_view found = rest.substr(0, rest.find_first_of(" ,"));
        rest.remove_prefix(found.size());
        return found;
    };
    while (true) {
        const std::string_view kind = word();
        if (kind.empty()) return;
        Property property{word()};
        property.Kind = kind == "texture" ? eKind::TEXTURE
                        : kind == "color" ? eKind::COLOR
                        : kind == "int"   ? eKind::INT
                                          : eKind::FLOAT;
        if (property.Kind == eKind::COLOR) property.Default = Vector4(1);
        if (rest.starts_with(" =")) {
            word();
            property.Default = Vector4(std::stof(std::string(word())));
        }
        m_Properties.push_back(property);
    }
}

} // namespace engine
