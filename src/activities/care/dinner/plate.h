#pragma once
// A plate in one of its colours. They take turns from dinner to dinner, also between plates that share a colour, and the
// turns are saved.
#include "engine/objects/component.h"
#include "engine/objects/vectors.h"

#include <vector>

namespace Plumo {

class Plate final : public engine::Component {
public:
    static void Describe(engine::Type<Plate>& type);
    void OnCreate() override;

private:
    std::vector<engine::Color> m_Colors;
};

} // namespace Plumo
