#pragma once
// The characters at the table. All look at an arriving dish, the one nearest to a bite eats it, and in the end all lean back.
// A character that lacks the clip for an action skips it.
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
    static bool Play(engine::ClipPlayer& player, const char* clip); // then plays "Wait"

    std::vector<engine::Ref<engine::ClipPlayer>> m_Diners;
};

} // namespace Plumo
