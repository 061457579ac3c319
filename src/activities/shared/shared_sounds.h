#pragma once
// Sounds that several activities share. A sound that only one of them plays is defined there.
namespace Plumo::SharedSounds {

// An object is picked up, and released.
inline constexpr const char* SNAP_SOLID_ITEM =
    "Tobik_KT_SFX_Activity_Bath_HandsWashing_CleanUp_Story_ToothBrush_SnapSolidtem";
inline constexpr const char* SNAP_SOFT_ITEM =
    "Tobik_KT_SFX_Activity_Pyjamas_HandsWashing_Bath_CleanUp_SnapSoftItem";
inline constexpr const char* RELEASE_SOFT_ITEM =
    "Tobik_KT_SFX_Activity_Pyjamas_HandsWashing_Bath_CleanUp_ReleaseSoftItem";

inline constexpr const char* DRAWER_SHAKING = "Tobik_KT_SFX_Activity_Pyjamas_Teddy_DrawerShaking";
inline constexpr const char* POUF = "Tobik_KT_SFX_Activity_Sheep_Pouf";

} // namespace Plumo::SharedSounds
