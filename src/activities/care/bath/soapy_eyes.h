#pragma once
// Keeps a character's eyes shut while soap bubbles are on the head. A clip opens them again.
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
