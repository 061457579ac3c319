#pragma once
// Nobody looks through soap: eyes are shut from the first lather on the head until the last is gone. A clip opens them again.
#include "engine/objects/component.h"

namespace Plumo {

class PlumoSprite;

class SoapyEyes : public engine::Component {
public:
    static void Describe(engine::Type<SoapyEyes>& type);
    void OnLateFrame() override;

private:
    engine::Ref<PlumoSprite> m_Eyes; // on the head
};

} // namespace Plumo
