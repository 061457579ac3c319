#pragma once
// Who sits at the table. They look at what comes, whoever is nearer to a bite eats it, and in the end all lean back. Each
// has the clips of that name, as far as it takes part.
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

#include <vector>

namespace engine {
class ClipPlayer;
}

namespace Plumo {

class Diners final : public engine::Component {
public:
    static void Describe(engine::Type<Diners>& type);

    void LookForMeal() { PlayAll("Look"); }
    void Eat(engine::Vector3 bite);
    void Smile() { PlayAll("Smile"); }
    void LeanBack() { PlayAll("Full"); }

private:
    void PlayAll(const char* clip);
    static bool Play(engine::ClipPlayer& player, const char* clip); // then waits for more

    std::vector<engine::Ref<engine::ClipPlayer>> m_Diners;
};

} // namespace Plumo
