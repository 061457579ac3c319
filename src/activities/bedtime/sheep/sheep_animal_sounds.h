#pragma once
// The sounds that an animal's clips ask for: one of several with each round of its walk, and one for
// something special.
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
