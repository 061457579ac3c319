/*
 * Fills the lists of languages, scripts and regions from JSON resources and keeps them in one
 * shared object. Instance() checks the lists on each call and runs Load() while one of them is
 * empty. Load() takes the "Items" of each file from LoadItems and turns their codes into enum
 * values with ReadCode.
 */
#include "localization/reference_data.h"

#include "core/documents/json.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"

#include <algorithm>

namespace Plumo::Localization::Locales {

static engine::RuntimeScoped<ReferenceData> s_Data;

ReferenceData& ReferenceData::Instance() {
    if (!s_Data.IsLoaded()) s_Data.Load();
    return s_Data;
}

// A code by its name or its number; None for an unknown one.
template <class Code> static Code ReadCode(const engine::Value& record, const char* member) {
    const engine::Value& code = record[member];
    // A text that names no enum value gives None. A number is cast as it stands, so it needn't be
    // one that the enum names.
    if (code.IsText()) return engine::ParseEnum<Code>(code.Text()).value_or(Code::None);
    return Code(code.Or<int32_t>(0));
}

static engine::List LoadItems(const std::string& name) {
    const auto resource = engine::TextResource::LoadResource("Configs/Localization/" + name);
    if (!resource || resource->Text.empty()) return {};
    return PlumoStudios::JsonUtilities::JsonConvert::Deserialize(resource->Text)["Items"].Or(engine::List());
}

static std::vector<Region> LoadRegions(const std::string& name) {
    std::vector<Region> regions;
    for (const engine::Value& item : LoadItems(name))
        regions.push_back({item["Name"].Or(std::string()), ReadCode<Region::eAlpha2>(item, "Alpha2"),
                           ReadCode<Region::eAlpha3>(item, "Alpha3"),
                           ReadCode<Region::eNumeric>(item, "Numeric")});
    return regions;
}

void ReferenceData::Load() {
    // A repeated load appends to these two lists, so entries of an earlier attempt have to go
    // first. m_Regions is assigned as a whole below.
    m_Languages.clear();
    m_Scripts.clear();
    for (const engine::Value& item : LoadItems("ISO-639"))
        m_Languages.emplace_back(
            ReadCode<Language::eAlpha2>(item, "Alpha2"), ReadCode<Language::eAlpha3B>(item, "Alpha3B"),
            ReadCode<Language::eAlpha3T>(item, "Alpha3T"), item["Name"].Or(std::string()));
    for (const engine::Value& item : LoadItems("ISO-15924"))
        m_Scripts.push_back({item["Name"].Or(std::string()), ReadCode<Script::eAlpha4>(item, "Alpha4")});

    m_Regions = LoadRegions("ISO-3166");
    // An area that equals a listed region is left out. Lookups search from the back, so an
    // appended duplicate would hide the country's own entry.
    for (Region& area : LoadRegions("UN-M49"))
        if (std::none_of(m_Regions.begin(), m_Regions.end(),
                         [&](const Region& region) { return region == area; }))
            m_Regions.push_back(std::move(area));
}

} // namespace Plumo::Localization::Locales
