#pragma once
// Counts in the preferences how often a film was watched to its end.
#include "engine/host/preferences.h"
#include "engine/objects/asset.h"

#include <cstdint>

namespace PlumoStudios {

class WatchedFilm : public engine::Asset {
public:
    virtual std::string ViewCountKey() const = 0;
    int GetViewCount(int defaultValue = 0) const {
        return engine::Preferences::GetInt(ViewCountKey(), defaultValue);
    }
    void SetViewCount(int count) {
        engine::Preferences::SetInt(ViewCountKey(), count);
        engine::Preferences::Save();
    }
    void IncrementViewCount() { // one more; the largest number stays
        if (GetViewCount() < INT32_MAX) SetViewCount(GetViewCount() + 1);
    }
};

} // namespace PlumoStudios
