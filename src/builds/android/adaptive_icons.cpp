/*
 * Describes the icon settings' fields to the engine's type system and supplies the default list,
 * which has one entry per screen density with no textures assigned yet.
 */
#include "builds/android/adaptive_icons.h"

#include "engine/graphics/texture.h"

namespace Plumo::Builds::Android {

REGISTER_TYPE(AdaptiveIconSettings)

void AdaptiveIcon::Describe(engine::Type<AdaptiveIcon>& type) {
    type.Field("m_Name", &AdaptiveIcon::m_Name);
    type.Field("m_Background", &AdaptiveIcon::m_Background);
    type.Field("m_Foreground", &AdaptiveIcon::m_Foreground);
    type.Field("m_Size", &AdaptiveIcon::m_Size);
}

void AdaptiveIconSettings::Describe(engine::Type<AdaptiveIconSettings>& type) {
    type.Inherits<Asset>();
    type.Field("m_IsEnabled", &AdaptiveIconSettings::m_IsEnabled);
    type.Field("m_Icons", &AdaptiveIconSettings::m_Icons);
}

std::vector<AdaptiveIcon> AdaptiveIconSettings::CreateDefaults() {
    // Android defines each layer as 108 x 108 density-independent pixels, so the sizes are 108
    // times the density's scale: 4 for xxxhdpi gives 432, and 0.75 for ldpi gives 81.
    constexpr struct {
        const char* Density;
        float Size;
    } DEFAULTS[] = {{"xxxhdpi", 432}, {"xxhdpi", 324}, {"xhdpi", 216},
                    {"hdpi", 162},    {"mdpi", 108},   {"ldpi", 81}};
    std::vector<AdaptiveIcon> icons;
    for (const auto& [density, size] : DEFAULTS)
        icons.push_back({density, nullptr, nullptr, engine::Vector2(size)});
    return icons;
}

} // namespace Plumo::Builds::Android
