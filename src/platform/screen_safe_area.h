#pragma once
// The part of the screen that no notch, rounded corner or system bar covers: in pixels, or as fractions of
// the screen. The symmetric values have equal insets on both sides, for centred content.
#include "engine/objects/vectors.h"

#include <glm/ext/vector_int2.hpp>

namespace Plumo::Hardware::ScreenSafeArea {

engine::Rect GetSafeArea();
glm::ivec2 Insets(); // left and bottom, truncated
glm::ivec2 Size();
engine::Vector2 NormalizedInsets();
engine::Vector2 NormalizedSize();
glm::ivec2 SymmetricInsets(); // the larger one of both sides
engine::Vector2 NormalizedSymmetricInsets();
engine::Vector2 NormalizedSymmetricSize();

} // namespace Plumo::Hardware::ScreenSafeArea
