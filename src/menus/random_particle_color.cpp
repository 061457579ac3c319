// A component for objects with particles: gives each burst a random colour from a list.
#include "engine/graphics/particles.h"
#include "engine/objects/random.h"

namespace Plumo {

using namespace engine;

class RandomParticleColor final : public Component {
public:
    static void Describe(Type<RandomParticleColor>& type) {
        type.Requires<ParticleBurst>();
        type.Field("m_RandomColors", &RandomParticleColor::m_RandomColors);
    }
    void OnStart() override { SetRandomColor(); }
    void OnLateFrame() override {
        if (FindComponent<ParticleBurst>()->IsPlaying()) SetRandomColor();
    }

private:
    void SetRandomColor() {
        if (m_RandomColors.empty()) return;
        FindComponent<ParticleBurst>()->SetStartColor(Random::Pick(m_RandomColors));
    }
    std::vector<Color> m_RandomColors;
};
REGISTER_TYPE(RandomParticleColor)

} // namespace Plumo
