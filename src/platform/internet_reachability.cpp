/*
 * Keeps the phone's last report on the internet connection in a component that Instance creates on
 * demand. OnCreate starts the platform's watcher with the object's name, and the reports come back
 * through InternetIsReachableCallback, which passes changes on to the handlers.
 */
#include "platform/internet_reachability.h"

#include "engine/host/platform_calls.h"
#include "engine/objects/scenes.h"

namespace Plumo {

REGISTER_TYPE(PlumoInternetReachability)

engine::Ref<PlumoInternetReachability> PlumoInternetReachability::m_Instance;

void PlumoInternetReachability::Describe(engine::Type<PlumoInternetReachability>& type) {
    type.Inherits<engine::Component>();
    // Registered by name because the phone calls it from outside C++.
    type.Method("InternetIsReachableCallback", &PlumoInternetReachability::InternetIsReachableCallback);
}

PlumoInternetReachability& PlumoInternetReachability::Instance() {
    if (!m_Instance)
        engine::SceneObject::Create("PlumoInternetReachability").AddComponent<PlumoInternetReachability>();
    // Relies on OnCreate having set m_Instance by the time AddComponent returns.
    return *m_Instance;
}

void PlumoInternetReachability::OnCreate() {
    if (!m_Instance) m_Instance = this;
    m_Instance->Owner().Persist();
    engine::CallPlatform("com.NativeUtilities.NetworkReachability.NetworkReachability",
                         "InitializeReachabilityWrapper", {Name()});
}

void PlumoInternetReachability::OnDestroy() {
    m_ReachabilityChangedEvents.Clear();
    // A duplicate that is destroyed must not clear the pointer to the instance in use.
    if (m_Instance == this) m_Instance = nullptr;
}

void PlumoInternetReachability::InternetIsReachableCallback(std::string isReachable) {
    // Only the exact text "true" counts as reachable.
    const bool isNowReachable = isReachable == "true";
    if (isNowReachable == m_IsInternetReachable) return;
    // Stored before the event, so handlers that ask IsInternetReachable get the new value.
    m_IsInternetReachable = isNowReachable;
    m_ReachabilityChangedEvents(isNowReachable);
}

} // namespace Plumo
