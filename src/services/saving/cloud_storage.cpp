/*
 * Pushes the save manager's cloud values when the "FlowManager" object announces a new view,
 * provided that AllowPushCloudValues was switched on.
 */
#include "services/saving/cloud_storage.h"

#include "engine/objects/scenes.h"
#include "services/saving/save_manager.h"

namespace Plumo {

REGISTER_TYPE(CloudSyncListener)

void CloudSyncListener::OnStart() {
    Observer::OnStart();
    const engine::SceneObject* flow = engine::Scenes::FindObject("FlowManager");
    // The object is looked up only here, so it must exist before this listener starts.
    if (ISubject* subject = flow ? flow->FindComponent<ISubject>() : nullptr) subject->RegisterObserver(this);
}

void CloudSyncListener::OnNotify(ISubject* subject, const engine::Value& args) {
    Observer::OnNotify(subject, args);
    const bool isNewView = args.IsTable() && args.Members().Contains("FROM");
    if (AllowPushCloudValues && isNewView) SaveManager::Instance().PushCloudValues();
}

} // namespace Plumo
