/*
 * Classifies the screen by its longer side over its shorter one, so turning the device changes the
 * orientation but not the ratio. Layout folders use ranges of that ratio, while the reported text
 * needs an exact match.
 */
#include "user/hardware_settings.h"

#include "engine/host/device.h"

#include <algorithm>

namespace Plumo::PlumoNetwork {

using engine::Screen;

float PlumoNetworkHardwareSettings::ScreenRatio() {
    // The casts keep the division below from dropping the fraction.
    const auto [shorter, longer] = std::minmax({float(Screen::Width()), float(Screen::Height())});
    return longer / shorter;
}

bool PlumoNetworkHardwareSettings::IsPortrait() { return Screen::Width() < Screen::Height(); }

PlumoNetworkHardwareSettings::ePlayerAspect PlumoNetworkHardwareSettings::PlayerAspect() {
    using enum ePlayerAspect;
    const float ratio = ScreenRatio();
    if (ratio >= 2.0f) return IsPortrait() ? _1x2 : _2x1;
    // Just under 16/9, so 1920x1080 with 1.777 passes. A 1280x800 screen has 1.6 and falls through
    // to the 4:3 layouts.
    if (ratio >= 1.77f) return IsPortrait() ? _9x16 : _16x9;
    return IsPortrait() ? _3x4 : _4x3;
}

int PlumoNetworkHardwareSettings::ScreenScale() {
    constexpr float EARLY_DPI = 132;
    const float dpi = Screen::Dpi();
    return dpi > 0 ? int(dpi / EARLY_DPI) : 1;
}

engine::Vector3 PlumoNetworkHardwareSettings::ButtonResolution(int standardResolution) {
    constexpr int STEP = 128;
    // The integer division rounds down to a multiple of 128 before scaling: 300 becomes 256, and
    // 512 at scale 2.
    const auto side = float(ScreenScale() * (standardResolution / STEP) * STEP);
    return {side, side, 1};
}

std::string_view PlumoNetworkHardwareSettings::GetAspectRatio() {
    // The ratio is cut to two decimals: 2280x1080 gives 211, but 2340x1080 gives 216 and so
    // "Others".
    switch (int(100 * ScreenRatio())) {
    case 211: return "19:9";
    case 200: return "2:1";
    case 177: return "16:9";
    case 172: return "160:93";
    case 160: return "16:10";
    case 133: return "4:3";
    default: return "Others";
    }
}

} // namespace Plumo::PlumoNetwork
