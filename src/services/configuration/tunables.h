#pragma once
// The values of the game that a configuration can change, with their defaults.
//
//     const float seconds = GameConstants::Get(GameConstants::SCENES_FADE_DURATION);

namespace Plumo::GameConstants {

template <class T> struct Tunable {
    const char* Key;
    T Default;
    T Min = Default / 10, Max = Default * 10; // outside this range the default is used
};
inline constexpr Tunable<float> SCENES_FADE_DURATION{"ScenesFadeDuration", 2, 0};
inline constexpr Tunable<float> ITEM_MOVE_BACK_SPEED{"ItemMoveBackSpeed", 800};
inline constexpr Tunable<float> PYJAMA_ITEM_MOVE_BACK_SPEED{"PyjamaItemMoveBackSpeed", 1000};
inline constexpr Tunable<int> KISS_RUZI_RERID_KISS_NUMBER{"KissRuziReridActivityKissNumbers", 10};
inline constexpr Tunable<float> HAND_WASHING_ACTIVITY_RINSING_TIME{"HandWashingActivityRinsingTime", 3};
inline constexpr Tunable<int> SHOOTING_STARS_WISH_LENGTH{"ShootingStarsWishLength", 15};
float Get(const Tunable<float>& tunable);
int Get(const Tunable<int>& tunable);

} // namespace Plumo::GameConstants
