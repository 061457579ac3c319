/*
 * Applies the current reachability as soon as the callback is registered, so the object's state is
 * right before any change is reported.
 */
#include "presentation/widgets/toggle_internet.h"

#include "platform/internet_reachability.h"

namespace Plumo {

REGISTER_TYPE(ToggleInternet)

void ToggleInternet::OnCreate() {
    auto& reachability = PlumoInternetReachability::Instance();
    reachability.RegisterCallback(this, &ToggleInternet::OnReachabilityChanged);
    OnReachabilityChanged(reachability.IsInternetReachable());
}

void ToggleInternet::OnReachabilityChanged(bool isReachable) { Owner().SetActive(isReachable); }

} // namespace Plumo
