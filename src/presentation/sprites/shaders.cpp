// Shaders that the framework's materials name.
#include "engine/graphics/shader.h"

namespace Plumo {

namespace {

#define BAND(AXIS) /* between the two positions, whichever is higher, with an edge one pixel wide */         \
    "float low = min(_PositionTop, _PositionBottom), high = max(_PositionTop, _PositionBottom);\n"           \
    "float pixel = max(fwidth(v_World." AXIS "), 1e-6);\n"                                                   \
    "float inside = clamp((v_World." AXIS " - low) / pixel + 0.5, 0.0, 1.0)\n"                               \
    "             * clamp((high - v_World." AXIS ") / pixel + 0.5, 0.0, 1.0);\n"                             \
    "color = Picture() * v_Tint * inside;"

const engine::Shader::Data SHADERS[] = {
    {"Plumo Studios/Unlit Transparent", "", "color = Picture() * v_Tint;"},

    // Darkens objects that are farther back.
    {"Plumo Studios/Dusk", "float _WorldDepth",
     "color = Picture() * v_Tint;\n"
     "color.rgb *= 1.0 - 0.7 * clamp(_WorldDepth / 100.0, 0.0, 1.0);"},

    // Clips to a band of the world, vertically or horizontally.
    {"Plumo Studios/Clip Height Alpha", "float _PositionTop, float _PositionBottom", BAND("y")},
    {"Plumo Studios/Clip Width Alpha", "float _PositionTop, float _PositionBottom", BAND("x")},
    {"Plumo Studios/Clipped Height 3D Text Shader", "float _PositionTop, float _PositionBottom", BAND("y")},
    {"Plumo Studios/Clipped Width 3D Text Shader", "float _PositionTop, float _PositionBottom", BAND("x")},
};

} // namespace

} // namespace Plumo
