/*
 * Ends the singletons when the reset hook runs. Each Singleton adds a function here as it is
 * created, and the hook calls these from the newest to the oldest. Objects given up earlier by
 * Clear are held until after that.
 */
#include "core/patterns/singleton.h"

#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"

#include <vector>

namespace Plumo::detail {

static std::vector<void (*)()> s_Resets;
static std::vector<std::shared_ptr<engine::Object>> s_Deferred;

void ThrowIfQuitting(std::string_view type) {
    if (engine::Runtime::IsQuitting())
        throw engine::NullReference(std::string(type) + " can't be created while the application quits");
}

void CallAtReset(void (*function)()) { s_Resets.push_back(function); }

void DeferDeletion(std::shared_ptr<engine::Object> object) { s_Deferred.push_back(std::move(object)); }

engine::SceneObject* FindNamed(std::string_view name) { return engine::Scenes::FindObject(name); }

static void DestroySingletons() {
    // In reverse order of creation, because later singletons may use earlier ones.
    while (!s_Resets.empty()) {
        const auto reset = s_Resets.back();
        // Removed before the call, because the function may add another one. Removing afterwards
        // would drop that new entry and call the old one again.
        s_Resets.pop_back();
        reset();
    }
    s_Deferred.clear();
}
RESET_HOOK(DestroySingletons)

} // namespace Plumo::detail
