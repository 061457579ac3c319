#pragma once
// English names and the other codes of every language, region and script, from
// "Configs/Localization/ISO-639", "ISO-3166", "ISO-15924" and "UN-M49". Locales complete themselves from it.
#include "localization/locale.h"

#include <vector>

namespace Plumo::Localization::Locales {

class ReferenceData {
public:
    static ReferenceData& Instance(); // loads it first; again as long as a list is missing

    bool IsLoaded() const { return !m_Languages.empty() && !m_Regions.empty() && !m_Scripts.empty(); }
    void Load();

    // The last entry that the part equals, or the part itself.
    Language GetLanguage(const Language& language) const { return Get(m_Languages, language); }
    Region GetRegion(const Region& region) const { return Get(m_Regions, region); }
    Script GetScript(const Script& script) const { return Get(m_Scripts, script); }

private:
    template <class T> static T Get(const std::vector<T>& values, const T& value) {
        for (size_t i = values.size(); i-- > 0;)
            if (value == values[i]) return values[i];
        return value;
    }

    std::vector<Language> m_Languages;
    std::vector<Region> m_Regions; // countries, then the areas that are none
    std::vector<Script> m_Scripts;
};

} // namespace Plumo::Localization::Locales
