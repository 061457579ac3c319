#pragma once
// Small values that several configurations hold.
#include "engine/objects/value.h"

#include <string>
#include <string_view>

namespace PlumoStudios::Configurations::JSON {

// URLs by key. GetUrl gives the one for the current key, or else "DEFAULT":
//
//     {"DEFAULT": "https://.../en", "fr-CA": "https://.../fr"}
class UrlMap {
public:
    static constexpr const char* DEFAULT_KEY = "DEFAULT";
    virtual ~UrlMap() = default;
    // Replaces all URLs. A value that isn't a table is ignored, and so are members that aren't texts.
    void Load(const engine::Value& table);
    std::string GetUrl() const; // empty when neither is there
    const std::string* GetValue(std::string_view key) const;

protected:
    virtual std::string GetKey() const = 0;

private:
    engine::Table m_UrlMap;
};

// By the id of the language that the game speaks now.
class LocalizedUrl final : public UrlMap {
    std::string GetKey() const override;
};

// By store: "GOOGLEPLAY" here, "AMAZON", "IOS", "TVOS", "SAMSUNG" elsewhere.
class PlatformSpecificUrl final : public UrlMap {
public:
    PlatformSpecificUrl() = default;
    explicit PlatformSpecificUrl(const engine::Table& table) { Load(table); }

private:
    std::string GetKey() const override { return "GOOGLEPLAY"; }
};

// The logo of a rating board, which leads to its page.
struct ExternalLogo {
    // Documents hold this record as a text that contains JSON. Missing members are off; an empty text gives
    // `missing`.
    static ExternalLogo FromText(const std::string& text, ExternalLogo missing);
    bool Show = true, CanTap = true;
    std::string Url;
    bool UseAgeGate = false;
};

// {"Name": ..., "Entries": [...]}
struct TitledList {
    TitledList() = default;
    TitledList(std::string name, engine::List entries)
        : Name(std::move(name))
        , Entries(std::move(entries)) {}
    explicit TitledList(const engine::Table& table);
    std::string Name;
    engine::List Entries;
};

} // namespace PlumoStudios::Configurations::JSON
