#include "network/hub/cached_ad.h"

#include "core/texts/text.h"
#include "network/downloads/creatives_configuration.h"

namespace Plumo::PlumoNetwork {

bool CachedAd::HasUrl() const { return App && !App->Url.empty(); }
std::string CachedAd::EntryPointDetails() const { return ReplaceAll(AdEntry.Location, "HubButton", ""); }

} // namespace Plumo::PlumoNetwork
