/*
 * Lets code wait for the first cloud read, whether it asks before or after that read has ended.
 */
#include "persistence/cloud_saving.h"

#include "engine/objects/runtime.h"
#include "persistence/save_manager.h"

#include <utility>

namespace com::plumo::saving::cloud {

bool CloudSaving::IsReadComplete() {
    return Plumo::SaveManager::Instance().Load(READ_HAS_OCCURRED_SAVE_KEY, false);
}

void ReadCompleteEvent::Add(engine::Callback<> handler) {
    if (!engine::Runtime::IsRunning()) return;
    if (CloudSaving::IsReadComplete())
        handler();
    else
        m_Handlers.Add(std::move(handler));
}

// The list is emptied before the calls, so handlers run once even if this is called again, and one
// that adds another doesn't alter the list being run.
void ReadCompleteEvent::operator()() { std::exchange(m_Handlers, {})(); }

} // namespace com::plumo::saving::cloud
