/*
 * Reads and writes the four-part Version and compares version texts of any length. Parse is strict
 * and marks missing parts with -1, while CompareVersion counts them as 0. So 1.2 equals 1.2.0 as a
 * text but ranks below it as a Version.
 */
#include "core/texts/version.h"

#include "core/texts/dorizuv.h"
#include "engine/objects/numbers.h"

#include <charconv>

namespace Plumo {

std::optional<Version> Version::Parse(std::string_view text) {
    Version version{{-1, -1, -1, -1}};
    size_t count = 0;
    for (const char *at = text.data(), *end = at + text.size(); count < version.Parts.size(); ++at) {
        const auto [next, error] = std::from_chars(at, end, version.Parts[count]);
        // from_chars reads -0 as 0, so the minus itself is looked for too. After a point at the
        // end there is nothing to read, which is an error.
        if (error != std::errc() || version.Parts[count] < 0 || *at == '-') return {};
        ++count;
        if (next == end) return count >= 2 ? std::optional(version) : std::nullopt;
        if (*next != '.') return {};
        at = next;
    }
    // Reached when text is left after four parts, as in 1.2.3.4.5.
    return {};
}

std::string Version::ToText() const {
    std::string text;
    for (const int part : Parts)
        if (part >= 0) text += (text.empty() ? "" : ".") + std::to_string(part);
    return text;
}

int CompareVersion(std::string_view versionA, std::string_view versionB) {
    const auto nextPart = [](std::string_view& version) {
        const size_t end = std::min(version.find_first_of("._"), version.size());
        const std::string_view part = version.substr(0, end);
        version.remove_prefix(std::min(end + 1, version.size()));
        return part;
    };
    while (!versionA.empty() || !versionB.empty()) {
        const std::string_view a = versionA.empty() ? "0" : nextPart(versionA);
        const std::string_view b = versionB.empty() ? "0" : nextPart(versionB);
        int32_t numberA = 0, numberB = 0;
        // A pair with an unreadable part decides nothing, and the next pair is compared.
        if (!engine::ReadNumber(a, numberA) || !engine::ReadNumber(b, numberB)) {
            Dorizuv::LogWarningFormat(Dorizuv::DEFAULT_TAG,
                                      "Failure to parse subset of versionA: {0} with subset of versionB: {1}",
                                      a, b);
        } else if (numberA != numberB) {
            return numberA > numberB ? 1 : -1;
        }
    }
    return 0;
}

} // namespace Plumo
