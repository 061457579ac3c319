/*
 * Picks URLs and small records out of parsed documents. Load fills a map, and GetUrl asks the
 * subclass for the current key at each call, so a change of language takes effect without a new
 * Load.
 */
#include "services/configuration/configuration_urls.h"

#include "core/documents/json.h"
#include "services/configuration/dynamic_configuration.h"
#include "services/game_language.h"

namespace PlumoStudios::Configurations::JSON {

void UrlMap::Load(const engine::Value& table) {
    // The early return keeps the URLs loaded before, whereas an empty table clears them.
    if (!table.IsTable()) return;
    m_UrlMap.Clear();
    for (const auto& [key, url] : table.Members())
        if (!key.empty() && url.IsText() && !url.Text().empty()) m_UrlMap.Set(key, url);
}

const std::string* UrlMap::GetValue(std::string_view key) const {
    const engine::Value* url = m_UrlMap.Find(key);
    return url ? &url->Text() : nullptr;
}

std::string UrlMap::GetUrl() const {
    const std::string* url = GetValue(GetKey());
    // With only DEFAULT and fr-CA loaded, the key de gets the URL of DEFAULT here.
    if (!url) url = GetValue(DEFAULT_KEY);
    return url ? *url : std::string();
}

std::string LocalizedUrl::GetKey() const { return GameLanguage::LocaleId; }

ExternalLogo ExternalLogo::FromText(const std::string& text, ExternalLogo missing) {
    if (text.empty()) return missing;
    const engine::Table record = JsonUtilities::hashtableFromJson(text);
    return {Read(record, "Show", false), Read(record, "CanTap", false), Read(record, "Url", ""),
            Read(record, "UseAgeGate", false)};
}

TitledList::TitledList(const engine::Table& table)
    : Name(Read(table, "Name", ""))
    , Entries(Read(table, "Entries", engine::List())) {}

} // namespace PlumoStudios::Configurations::JSON
