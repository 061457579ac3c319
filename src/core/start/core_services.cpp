#include "core/start/core_services.h"

#include "engine/objects/runtime.h"

namespace Plumo {

static ServiceLocator s_Services;

ServiceLocator& CoreServices::Services() { return s_Services; }

static void ForgetServices() { s_Services.Clear(); }
RESET_HOOK(ForgetServices)

} // namespace Plumo
