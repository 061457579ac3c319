#pragma once
// The sizes in which a launcher icon's two layers are needed, one for each density of the screen. A build step reads them.
#include "engine/objects/asset.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {
class Texture;
}

namespace Plumo::Builds::Android {

struct AdaptiveIcon {
    static void Describe(engine::Type<AdaptiveIcon>& type);
    std::string m_Name; // of the density
    std::shared_ptr<engine::Texture> m_Background, m_Foreground;
    engine::Vector2 m_Size{0}; // pixels
};

class AdaptiveIconSettings final : public engine::Asset {
public:
    static void Describe(engine::Type<AdaptiveIconSettings>& type);
    bool m_IsEnabled = false;
    std::vector<AdaptiveIcon> m_Icons = CreateDefaults();

private:
    static std::vector<AdaptiveIcon> CreateDefaults();
};

} // namespace Plumo::Builds::Android
