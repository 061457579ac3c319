#pragma once
// Whether the internet can be reached, as the phone reported it last. False until its first report, a frame after the
// first use. Handlers are called only for changes.
//
//     PlumoInternetReachability::Instance().RegisterCallback(this, &Hub::OnReachabilityChanged);
#include "engine/host/device.h"
#include "engine/objects/component.h"

#include <string>

namespace Plumo {

class PlumoInternetReachability final : public engine::Component {
public:
    static void Describe(engine::Type<PlumoInternetReachability>& type);

    static PlumoInternetReachability& Instance();
    static bool IsInstanceNull() { return !m_Instance; }

    bool IsInternetReachable() const { return m_IsInternetReachable; }
    // The type of the connection, read from the phone at each call.
    engine::eReachability NetworkReachability() const { return engine::Device::Profile().Reachability; }

    // A handler is registered once, however often it is given.
    template <class Owner, class Method> void RegisterCallback(Owner* owner, Method method) {
        m_ReachabilityChangedEvents.Replace(owner, method);
    }
    template <class Owner, class Method> void UnRegisterCallback(Owner* owner, Method method) {
        m_ReachabilityChangedEvents.Remove(owner, method);
    }

    void OnCreate() override;
    void OnDestroy() override;

private:
    void InternetIsReachableCallback(std::string isReachable); // sent by the phone

    static engine::Ref<PlumoInternetReachability> m_Instance;
    engine::Event<bool> m_ReachabilityChangedEvents;
    bool m_IsInternetReachable = false;
};

} // namespace Plumo
