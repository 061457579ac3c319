#pragma once
// What the chest of drawers and the clothes in it sound like.
namespace Plumo::PyjamaSFXConstant {

inline constexpr const char* RELEASE_SOFT_ITEM =
    "Tobik_KT_SFX_Activity_Pyjamas_HandsWashing_Bath_CleanUp_ReleaseSoftItem";
inline constexpr const char* SNAP_SOFT_ITEM =
    "Tobik_KT_SFX_Activity_Pyjamas_HandsWashing_Bath_CleanUp_SnapSoftItem";
inline constexpr const char* DRAWER_OPENING = "Tobik_KT_SFX_Activity_Pyjamas_Teddy_DrawerOpening";
inline constexpr const char* DRAWER_SHIVERING = "Tobik_KT_SFX_Activity_Pyjamas_Teddy_DrawerShivering";
inline constexpr const char* DRAWER_CLOSING = "Tobik_KT_SFX_Activity_Pyjamas_Teddy_Drawerclosing";

} // namespace Plumo::PyjamaSFXConstant
