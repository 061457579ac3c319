/*
 * An ad has a URL only while its app is set and that app's Url is not empty.
 */
#include "network/hub/cached_ad.h"

#include "network/downloads/creatives_configuration.h"

namespace Plumo::PlumoNetwork {

bool CachedAd::HasUrl() const { return App && !App->Url.empty(); }

} // namespace Plumo::PlumoNetwork
