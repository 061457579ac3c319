#pragma once
// Sounds that are played by events in an animal's clips: one of several for each walk cycle, and a special one.
#include "engine/objects/component.h"

#include <string>
#include <vector>

namespace Plumo {

class SheepAnimalSounds : public engine::Component {
public:
    static void Describe(engine::Type<SheepAnimalSounds>& type);
    void PlayMoving();
    void PlayComplex();

private:
    std::vector<std::string> m_Moving;
    std::string m_Complex;
};

} // namespace Plumo
