#include "core/start/core_services.h"

#include "engine/objects/runtime.h"

namespace Plumo {

static engine::RuntimeScoped<ServiceLocator> s_Services;

ServiceLocator& CoreServices::Services() { return s_Services; }

} // namespace Plumo
