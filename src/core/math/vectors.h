#pragma once
// Converts vectors to texts and back, and checks them.
#include "engine/objects/vectors.h"

#include <string>
#include <string_view>

namespace Plumo {

std::string ToInvariantString(engine::Vector3 vector); // "(1, 2.5, -3)"
std::string ToInvariantString(engine::Vector2 vector); // "(1, 2.5)"
// Zero, with a warning, for anything else.
engine::Vector3 ParseVector3(std::string_view text);
glm::ivec2 ParseVector2Int(std::string_view text); // "(3, 4)"

bool IsSameDirection(engine::Vector3 a, engine::Vector3 b); // at most a right angle apart
// Whether any component is NaN, or infinite.
template <class Vector> bool IsNaN(const Vector& vector) { return glm::any(glm::isnan(vector)); }
template <class Vector> bool IsInfinity(const Vector& vector) { return glm::any(glm::isinf(vector)); }
bool IsValid(const engine::Quaternion& rotation);

} // namespace Plumo
