#pragma once
// The game's own words: who, what and where, the tunables with their defaults, and names that several screens share.
#include "engine/objects/names.h"
#include "engine/objects/random.h"
#include "engine/objects/value.h"

#include <array>
#include <string>
#include <string_view>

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

// A tunable and the value that holds when no configuration says otherwise.
template <class T> struct Tunable {
    const char* Key;
    T Default;
};
inline constexpr Tunable<float> SCENES_FADE_DURATION{"ScenesFadeDuration", 2};
inline constexpr Tunable<float> ITEM_MOVE_BACK_SPEED{"ItemMoveBackSpeed", 800};
inline constexpr Tunable<float> PYJAMA_ITEM_MOVE_BACK_SPEED{"PyjamaItemMoveBackSpeed", 1000};
inline constexpr Tunable<int> KISS_RUZI_RERID_KISS_NUMBER{"KissRuziReridActivityKissNumbers", 10};
inline constexpr Tunable<float> HAND_WASHING_ACTIVITY_RINSING_TIME{"HandWashingActivityRinsingTime", 3};
inline constexpr Tunable<int> SHOOTING_STARS_WISH_LENGTH{"ShootingStarsWishLength", 15};
float Get(const Tunable<float>& tunable);
int Get(const Tunable<int>& tunable);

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
inline constexpr const char* ACTIVITY_COMPLETE = "ACTIVITY_COMPLETED"; // parameter: an activity is
inline constexpr const char* ACTIVITY_KEY = "ACTIVITY";                // parameter: the activity's record
inline constexpr std::array<const char*, 3> INGAME_MUSIC{
    "Tobik_KT_MUS_InGameMusic_01", "Tobik_KT_MUS_InGameMusic_02", "Tobik_KT_MUS_InGameMusic_03"};
inline constexpr const char* MENU_MUSIC = "Tobik_KT_MUS_TitleScreenNightAmbiance";

inline constexpr const char* STIR_SFX = "Stir"; // somebody who sleeps is poked

} // namespace GameConstants

namespace GenericFunctions {
// 0 to count - 1 in a random order, then in another; never the same twice in a row. Each key has an order of its own.
int GetShuffledIndex(const std::string& key, int count);
template <class T, size_t N> const T& GetRandomObjectFromArray(const std::array<T, N>& array) {
    return engine::Random::Pick(array);
}
inline std::string GetRandomInGameMusic() { return GetRandomObjectFromArray(GameConstants::INGAME_MUSIC); }

// --- Something to read, with a button. The keys are those of texts.
void ShowMessageBox(const std::string& text);
void ShowLocalizedMessageBox(const std::string& key);
void ShowNoWifiPopup();
void ShowMicrophoneRestrictionPopUp(const std::string& key);
void ShowNativePopup(const std::string& titleKey, const std::string& messageKey,
                     const std::string& buttonKey = "CONFIRM_BUTTON_MSG"); // the phone's own
void ShowPhotoRestrictionPopup();
} // namespace GenericFunctions

} // namespace Plumo
