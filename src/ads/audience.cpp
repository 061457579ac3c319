#include "ads/audience.h"

#include "core/time/date_time.h"
#include "engine/objects/clock.h"
#include "persistence/save_manager.h"

namespace Plumo {

int AdvertisementHelper::AdulthoodAge() { return 14; }

bool AdvertisementHelper::IsUnderage() {
    const int year = DateTime::ToDate(DateTime::ToLocal(engine::Clock::Utc())).Year;
    return year - SaveManager::Instance().Load("BIRTHYEAR", year) < AdulthoodAge();
}

void AdvertisementHelper::UpdateUnderageStatus() { SaveManager::Instance().Save("UNDERAGE", IsUnderage()); }

} // namespace Plumo
