#pragma once
// The sounds of the drawers and the clothes.
#include "activities/shared/shared_sounds.h"

namespace Plumo::PyjamaSFXConstant {

using SharedSounds::RELEASE_SOFT_ITEM;
using SharedSounds::SNAP_SOFT_ITEM;
inline constexpr const char* DRAWER_OPENING = "Tobik_KT_SFX_Activity_Pyjamas_Teddy_DrawerOpening";
inline constexpr const char* DRAWER_SHIVERING = "Tobik_KT_SFX_Activity_Pyjamas_Teddy_DrawerShivering";
inline constexpr const char* DRAWER_CLOSING = "Tobik_KT_SFX_Activity_Pyjamas_Teddy_Drawerclosing";

} // namespace Plumo::PyjamaSFXConstant
