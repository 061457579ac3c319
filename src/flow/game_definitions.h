#pragma once
// The game's enumerations (characters, activities, rooms), the catalogue of activities, and names that several screens
// share.
#include "engine/objects/names.h"
#include "engine/objects/value.h"

#include <array>
#include <string>

namespace Plumo {

namespace GameEnums {

enum class eCharacters { TOBIK, MIRRA };
enum class eCharacterItem { TOBIK, MIRRA, BOTH };
enum class eActivities {
    BATH,
    CLEAN_UP_YOUR_ROOM,
    CONSTELLATIONS,
    DINNER,
    TIBBET,
    HANDS_WASHING,
    KISS_RUZI_RERID,
    LULLABY,
    PYJAMAS,
    SHEEP,
    SHOOTING_STARS,
    STORY,
    TEDDY,
    TEETH_BRUSHING,
    NONE
};
enum class eRooms { BATHROOM, KITCHEN, MIRRA_ROOM, TOBIK_ROOM };
enum class eMoreAppsLocation { LEFT, RIGHT, NONE };

ENUM_NAMES(eCharacters, TOBIK, MIRRA)
ENUM_NAMES(eCharacterItem, TOBIK, MIRRA, BOTH)
ENUM_NAMES(eActivities, BATH, CLEAN_UP_YOUR_ROOM, CONSTELLATIONS, DINNER, TIBBET, HANDS_WASHING,
           KISS_RUZI_RERID, LULLABY, PYJAMAS, SHEEP, SHOOTING_STARS, STORY, TEDDY, TEETH_BRUSHING, NONE)
ENUM_NAMES(eRooms, BATHROOM, KITCHEN, MIRRA_ROOM, TOBIK_ROOM)
ENUM_NAMES(eMoreAppsLocation, LEFT, RIGHT, NONE)

} // namespace GameEnums

namespace GameConstants {

inline constexpr const char* ACTIVITIES_KEY = "Activities";
// The catalogue of activities: record name → Name, Character, Parameters, Required, Room, MoreApps.
const engine::Table& DefaultActivities();

inline constexpr const char* GO_TO_PLAY_MENU_ACTION = "GO_TO_PLAY_MENU";
inline constexpr const char* GO_TO_TOBIK_OUTRO_VIDEO = "GO_TO_TOBIK_OUTRO_VIDEO";
inline constexpr const char* GO_TO_SETTINGS = "GO_TO_SETTINGS";
inline constexpr const char* MAIN_MENU_VIEW_KEY = "MAIN_MENU";
inline constexpr const char* PLAY_MENU_VIEW_KEY = "PLAY_MENU";
inline constexpr const char* MINI_GAME_OVER = "MINI_GAME_OVER";        // ends an activity's game
inline constexpr const char* NEW_ACHIEVEMENT = "NEW_ACHIEVEMENT_KEY";  // parameter: the routine is complete
inline constexpr const char* ACTIVITY_COMPLETE = "ACTIVITY_COMPLETED"; // parameter: one activity is complete
inline constexpr const char* ACTIVITY_KEY = "ACTIVITY";                // parameter: the activity's record
inline constexpr std::array<const char*, 3> INGAME_MUSIC{
    "Tobik_KT_MUS_InGameMusic_01", "Tobik_KT_MUS_InGameMusic_02", "Tobik_KT_MUS_InGameMusic_03"};
inline constexpr const char* MENU_MUSIC = "Tobik_KT_MUS_TitleScreenNightAmbiance";

inline constexpr const char* STIR_SFX = "Stir"; // a sleeping character is touched

} // namespace GameConstants

namespace GenericFunctions {
std::string GetRandomInGameMusic();
} // namespace GenericFunctions

} // namespace Plumo
