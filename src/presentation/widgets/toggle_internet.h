#pragma once
// Shows its object only while the internet can be reached.
#include "engine/objects/component.h"

namespace Plumo {

class ToggleInternet : public engine::Component {
public:
    void OnCreate() override;

private:
    void OnReachabilityChanged(bool isReachable);
};

} // namespace Plumo
