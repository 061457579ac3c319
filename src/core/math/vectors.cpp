/*
 * Writes vectors as bracketed texts, reads such texts back and checks directions and rotations.
 * Both parsers drop the brackets, split at the commas and turn any standard exception on the way
 * into a warning and a zero result, so callers needn't catch parse errors.
 */
#include "core/math/vectors.h"

#include "core/texts/text.h"
#include "engine/objects/errors.h"
#include "engine/objects/log.h"

namespace Plumo {

// A zero vector has the dot product 0 with any finite one and so counts as the same direction. NaN
// makes the comparison false.
bool IsSameDirection(engine::Vector3 a, engine::Vector3 b) { return glm::dot(a, b) >= 0; }

std::string ToInvariantString(engine::Vector3 vector) {
    return Format("({0}, {1}, {2})", GeneralText(vector.x), GeneralText(vector.y), GeneralText(vector.z));
}

engine::Vector3 ParseVector3(std::string_view text) {
    // Kept in a variable because the parts are views, which need a text that outlives them.
    const std::string plain = ReplaceAll(ReplaceAll(std::string(text), "(", ""), ")", "");
    const std::vector<std::string_view> parts = Split(plain, ",");
    try {
        // Numbers after the third are ignored: "(1, 2, 3, 4)" gives 1, 2, 3. ParseVector2Int is
        // stricter and wants exactly two.
        if (parts.size() < 3) throw engine::FormatError("too few numbers");
        return {ParseDouble(parts[0]), ParseDouble(parts[1]), ParseDouble(parts[2])};
    } catch (const std::exception&) {
        engine::Log::Warning("Cannot parse vectorString: " + std::string(text));
        return engine::Vector3(0);
    }
}

std::string ToInvariantString(engine::Vector2 vector) {
    return Format("({0}, {1})", GeneralText(vector.x), GeneralText(vector.y));
}

glm::ivec2 ParseVector2Int(std::string_view text) {
    const std::string plain = ReplaceAll(ReplaceAll(std::string(text), "(", ""), ")", "");
    const std::vector<std::string_view> parts = Split(plain, ",");
    try {
        if (parts.size() != 2) throw engine::FormatError("not two numbers");
        return {ParseInt(parts[0]), ParseInt(parts[1])};
    } catch (const std::exception&) {
        engine::Log::Warning("Cannot parse vectorString: " + plain);
        return glm::ivec2(0);
    }
}

bool IsValid(const engine::Quaternion& rotation) {
    const float sum = rotation.x + rotation.y + rotation.z + rotation.w;
    // NaN differs from itself, so one NaN component makes the sum unequal to itself. All zeros is
    // refused as well, since it describes no rotation.
    return sum == sum && rotation != engine::Quaternion(0, 0, 0, 0);
}

} // namespace Plumo
