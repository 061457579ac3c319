/*
 * Reads the margin of error, in seconds, and the refresh interval; empty values leave both
 * unchanged.
 */
#include "services/validated_time_configuration.h"

#include "core/documents/json_file.h"
#include "core/time/date_time.h"

namespace Plumo {

void ValidatedTimeConfiguration::LoadFromJsonFile(const PlumoStudios::Configurations::JSONFile& file) {
    using PlumoStudios::Configurations::Read;
    if (file.Values().IsEmpty()) return;
    const engine::Table margin = Read(file, "ErrorMargin", engine::Table{{"Hours", 6}});
    // Parts left out count as 0, so {"Minutes": 30} gives 1800 s, without the default 6 hours.
    ErrorMargin = Read(margin, "Days", 0) * DateTime::DAY + Read(margin, "Hours", 0) * 3600.0 +
                  Read(margin, "Minutes", 0) * 60.0 + Read(margin, "Seconds", 0);
    RefreshInterval = Read(file, "RefreshInterval", 300);
}

} // namespace Plumo
