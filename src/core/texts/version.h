#pragma once
// Versions of the application, its modules and their documents.
#include <array>
#include <compare>
#include <optional>
#include <string>
#include <string_view>

namespace Plumo {

// "10.0", "1.2.3" or "1.2.3.4". A part that is missing ranks below 0: 10.0 is lower than 10.0.0.
struct Version {
    std::array<int, 4> Parts{0, 0, -1, -1};

    static std::optional<Version> Parse(std::string_view text);
    std::string ToText() const;
    auto operator<=>(const Version&) const = default;
};

// 1 when A is higher, -1 when B is, else 0. Any number of parts, separated by '.' or '_'; missing ones are 0, and
// those that aren't numbers are skipped with a warning.
int CompareVersion(std::string_view versionA, std::string_view versionB);

// A version as a text, compared by that rule, also with texts.
struct ModuleVersion {
    ModuleVersion(std::string version)
        : m_Version(std::move(version)) {}
    ModuleVersion(const char* version)
        : m_Version(version) {}
    std::string m_Version;

    friend bool operator==(const ModuleVersion& a, const ModuleVersion& b) {
        return CompareVersion(a.m_Version, b.m_Version) == 0;
    }
    friend std::weak_ordering operator<=>(const ModuleVersion& a, const ModuleVersion& b) {
        return CompareVersion(a.m_Version, b.m_Version) <=> 0;
    }
};

} // namespace Plumo
