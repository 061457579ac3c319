/*
 * Turns two JSON documents into the language settings of the game: the locales on offer, where to
 * look when one lacks a text, and the texts to replace. The main configuration owns the one with
 * the replaced texts and passes its updates on as its own, so a listener needs to watch just one
 * object. Fallback chains are built anew on request, from the mappings last loaded.
 */
#include "localization/localization_configuration.h"

#include "core/documents/json_file.h"
#include "core/texts/dorizuv.h"
#include "core/texts/text.h"
#include "engine/objects/errors.h"

#include <algorithm>
#include <set>

namespace Plumo::Localization::Configurations {

using PlumoStudios::Configurations::Read;
using PlumoStudios::JsonUtilities::JSONFile;

// --- Replaced texts

// They come from a server: invalid entries are skipped, the others are used.
void OverridesConfiguration::LoadFromJsonFile(const JSONFile& file) {
    // Starts empty, so that replacements which the new document no longer has are gone.
    m_Content.clear();
    for (const auto& [locale, texts] : file.Values()) {
        if (locale == JSONFile::HASH_KEY || locale == ROOT_JSON_KEY) continue;
        if (!texts.IsTable()) {
            Dorizuv::LogWarningFormat("Localization", "\"{0}\" has no texts.", locale);
            continue;
        }
        for (const auto& [key, text] : texts.Members())
            if (text.IsText()) m_Content[locale][key] = text.Text();
    }
}

// The pointer leads into m_Content, which the next load clears, so don't keep it. The id must
// match in letter case too.
const StringTable* OverridesConfiguration::Get(const std::string& localeID) const {
    const auto found = m_Content.find(localeID);
    return found == m_Content.end() ? nullptr : &found->second;
}

// --- Locales

void LocalizationConfiguration::OnCreate() {
    m_Overrides = Create<OverridesConfiguration>();
    m_Overrides->Updated.Add(this, &LocalizationConfiguration::OnOverridesUpdated);
    m_Overrides->Load();
}

void LocalizationConfiguration::OnOverridesUpdated(DynamicConfiguration&) { Updated(*this); }

static std::map<std::string, std::string> ReadIds(const JSONFile& file, const char* member) {
    std::map<std::string, std::string> ids;
    for (const auto& [from, to] : Read(file, member, engine::Table()))
        if (to.IsText()) ids[from] = to.Text();
    return ids;
}

void LocalizationConfiguration::LoadFromJsonFile(const JSONFile& file) {
    m_DefaultLocale = Locale::Parse(Read(file, "DefaultLocale", "en"));
    m_LocaleFallbacks = ReadIds(file, "LocaleFallbacks");
    m_CustomFallbacks = ReadIds(file, "CustomFallbacks");
    m_SupportedLocales.clear();
    for (const std::string& id : Read(file, "SupportedLocales", std::vector<std::string>{"en"}))
        m_SupportedLocales.push_back(Locale::Parse(id));
    // One valid locale is enough to keep the list, null entries included.
    if (std::ranges::any_of(m_SupportedLocales, [](const LocalePtr& locale) { return locale != nullptr; }))
        return;
    // Without any locale the game couldn't show a text.
    Dorizuv::LogError("Localization", "The document names no valid locale; English is used.");
    // The default is replaced too, since another one, such as "fr", would not be in the new list.
    m_SupportedLocales = {Locale::Parse("en")};
    m_DefaultLocale = m_SupportedLocales[0];
}

// Compares whole ids: if the list has just "en", then "en-US" is not supported itself.
bool LocalizationConfiguration::IsSupported(const Locale& locale) const {
    return std::any_of(m_SupportedLocales.begin(), m_SupportedLocales.end(), [&](const LocalePtr& supported) {
        return supported && EqualsIgnoringCase(supported->ID(), locale.ID());
    });
}

// --- Fallbacks

static void AddUnique(std::vector<LocalePtr>& chain, const LocalePtr& locale) {
    const auto isIt = [&](const LocalePtr& other) { return other->ID() == locale->ID(); };
    // The null check must come first, because isIt dereferences the locale.
    if (locale && std::none_of(chain.begin(), chain.end(), isIt)) chain.push_back(locale);
}

// Without mappings, "zh-Hans-CN" gives itself, "zh-Hans", "zh-CN" and "zh". Mapped locales go
// before these parts, custom ones after them. For "es-MX" the region part equals the locale
// itself, and AddUnique drops it.
std::vector<LocalePtr> LocalizationConfiguration::GetFallbacks(const LocalePtr& locale) const {
    if (!locale) throw engine::ArgumentNull("locale");
    std::vector<LocalePtr> chain{locale};
    AddMapped(locale, chain);

    const bool hasScript = locale->GetScript().IsSet(), hasRegion = locale->GetRegion().IsSet();
    const auto addPart = [&](const Locales::Region& region, const Locales::Script& script) {
        AddUnique(chain, std::make_shared<Locale>(locale->GetLanguage(), region, script));
    };
    if (hasScript) addPart({}, locale->GetScript());
    if (hasRegion) addPart(locale->GetRegion(), {});
    if (hasScript || hasRegion) addPart({}, {});

    AddCustom(chain);
    return chain;
}

// Follows m_LocaleFallbacks from entry to entry, also over ids that aren't locales. Stops at a cycle.
void LocalizationConfiguration::AddMapped(const LocalePtr& locale, std::vector<LocalePtr>& chain) const {
    std::set<std::string> visited;
    // With entries from a to b and from b to a, the second visit to a fails to insert and ends the
    // loop.
    for (auto next = m_LocaleFallbacks.find(locale->ID());
         next != m_LocaleFallbacks.end() && !next->second.empty() && visited.insert(next->first).second;
         next = m_LocaleFallbacks.find(next->second))
        AddUnique(chain, Locale::Parse(next->second));
}

void LocalizationConfiguration::AddCustom(std::vector<LocalePtr>& chain) const {
    // Goes by index, since push_back may move the elements. It ends even when entries point at
    // each other, because AddUnique adds an id just once.
    for (size_t i = 0; i < chain.size(); ++i) { // what is added here is followed too
        const auto found = m_CustomFallbacks.find(chain[i]->ID());
        if (found != m_CustomFallbacks.end()) AddUnique(chain, Locale::Parse(found->second));
    }
}

} // namespace Plumo::Localization::Configurations
