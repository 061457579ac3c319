#pragma once
// Facts about the screen for the maker's network: its shape, which names folders of layouts and is reported, and its
// resolution.
#include "engine/objects/names.h"
#include "engine/objects/vectors.h"

#include <string_view>

namespace Plumo::PlumoNetwork {

class PlumoNetworkHardwareSettings {
public:
    // The members name folders of layouts.
    enum class ePlayerAspect { None, _4x3, _2x1, _16x9, _3x4, _1x2, _9x16 };

    static bool IsPortrait();
    static float ScreenRatio(); // the longer side by the shorter
    static ePlayerAspect PlayerAspect();
    static std::string_view GetAspectRatio(); // "16:9", the longer side first; "Others"
    static int ScreenScale();                 // its dpi as a multiple of an early tablet's, rounded down
    static engine::Vector3 ButtonResolution(int standardResolution); // an icon's, in pixels
};
ENUM_NAMES(PlumoNetworkHardwareSettings::ePlayerAspect, None, _4x3, _2x1, _16x9, _3x4, _1x2, _9x16)

} // namespace Plumo::PlumoNetwork
