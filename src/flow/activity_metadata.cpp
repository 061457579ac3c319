/*
 * Maps an activity record to its telemetry events and voice lines through a table that is built at
 * compile time. Find walks the table from the top and returns the first entry that fits both the
 * kind and the variant; FirstOf looks at the kind alone. Both hand out entries of the static table
 * itself, so the results stay valid for the whole run and nobody has to free them. A check at
 * compile time makes sure that each kind has an entry, and FirstOf relies on it.
 */
#include "flow/activity_metadata.h"

#include <algorithm>
#include <ranges>

namespace Plumo {

using namespace VOConstants;
using namespace Telemetry;
using enum GameEnums::eActivities;
using enum eStepLog;

// The span points at the line itself and copies nothing, so the line must outlive the table: pass
// constants, not temporaries.
static constexpr std::span<const sVOLine> Single(const sVOLine& line) { return {&line, 1}; }

// An activity without a launch or end line here plays that line itself, because it depends on the course of the game
// or because the game waits for its end.
static constexpr ActivityMetadata METADATA[] = {
    {BATH, "TOBIK", BATH_TOBIK_ICON, Activity_BathTobik, EACH, {&BATH_TOBIK_LAUNCH}, Single(BATH_TOBIK_END)},
    {BATH, "MIRRA", BATH_TOBIK_ICON, Activity_BathMirra, EACH, {&BATH_MIRRA_LAUNCH}, Single(BATH_MIRRA_END)},
    {HANDS_WASHING,
     "",
     ROOMS_MENU_START_HANDS,
     Activity_HandWash,
     EACH,
     {&HANDWASHING_LAUNCH, &HANDWASHING_RINSE_1_SCENE},
     Single(HANDWASHING_END)},
    {.Activity = TEETH_BRUSHING,
     .Icon = ROOMS_MENU_START_TEETH,
     .Events = Activity_Toothbrush,
     .Log = EACH_AND_AT_CLOSE,
     .Launch = {&TOOTHBRUSH_LAUNCH, &TOOTHBRUSH_NO_BRUSH},
     .End = Single(TOOTHBRUSH_END),
     .IsTimedFromBegin = true},
    {PYJAMAS, "", PYJAMA_ICON, Activity_Pyjamas, AT_CLOSE, {&PYJAMA_LAUNCH}, {}, PYJAMA_POSITIVE_FEEDBACK},
    {DINNER, "SUSHI", ROOMS_MENU_START_DINER, Activity_Sushi, EACH, {}, DINNER_END},
    {DINNER, "BURGER", ROOMS_MENU_START_DINER, Activity_Hamburger, EACH, {}, DINNER_END},
    {DINNER, "PIZZA", ROOMS_MENU_START_DINER, Activity_Pizza, EACH, {}, DINNER_END},
    {DINNER, "SPAGHETTI", ROOMS_MENU_START_DINER, Activity_Spaghetti, EACH, {}, DINNER_END},
    {DINNER, "CHICKEN", ROOMS_MENU_START_DINER, Activity_FriedRice, EACH, {}, DINNER_END},
    {TIBBET, "", TIBBET_ICON, Activity_Cat, AT_CLOSE},
    {CLEAN_UP_YOUR_ROOM,
     "",
     ROOMS_MENU_START_CLEANUP_YOUR_ROOM,
     Activity_ToyCleanUp,
     AT_CLOSE,
     {&CLEANUP_LAUNCH},
     Single(CLEANUP_END)},
    {CONSTELLATIONS, "", CONSTELLATIONS_ICON, Activity_StarMaze, AT_CLOSE, {&CONSTELLATIONS_LAUNCH}},
    {SHOOTING_STARS,
     "",
     ROOMS_MENU_START_SHOOTINGSTARS,
     Activity_ShootingStars,
     AT_CLOSE,
     {&SHOOTING_STARS_TAP}},
    {STORY,
     "TOBIK",
     ROOMS_MENU_START_STORY,
     Activity_Puzzle,
     AT_CLOSE,
     {&STORY_TOBIK_LAUNCH},
     Single(STORY_TOBIK_END)},
    {STORY,
     "MIRRA",
     ROOMS_MENU_START_STORY,
     Activity_Puzzle,
     AT_CLOSE,
     {&STORY_MIRRA_LAUNCH},
     Single(STORY_MIRRA_END)},
    {TEDDY, "", ROOMS_MENU_START_TEDDY, Activity_TeddyBear, AT_CLOSE, {}, Single(TEDDY_END2)},
    {KISS_RUZI_RERID,
     "TOBIK",
     ROOMS_MENU_START_KISSRUZIRERID,
     Activity_TobikRuzirerid,
     AT_CLOSE,
     {&KISSRUZIRERID_TOBIK_LAUNCH},
     Single(KISSRUZIRERID_TOBIK_END)},
    {KISS_RUZI_RERID,
     "MIRRA",
     ROOMS_MENU_START_KISSRUZIRERID,
     Activity_MirraRuzirerid,
     AT_CLOSE,
     {&KISSRUZIRERID_MIRRA_LAUNCH},
     Single(KISSRUZIRERID_MIRRA_END)},
    {.Activity = LULLABY,
     .Icon = LULLABY_ICON,
     .Events = Activity_Lullabye,
     .Log = AT_CLOSE,
     .Launch = {&LULLABY_LAUNCH, &LULLABY_STRING},
     .End = Single(LULLABY_END),
     .IsTimedFromBegin = true},
    {SHEEP, "", SHEEP_ICON, Activity_CountingSheep, AT_CLOSE, {&SHEEP_LAUNCH}, Single(SHEEP_END)},
};

static constexpr bool HasMetadata(int activity) {
    return std::ranges::count(METADATA, GameEnums::eActivities(activity), &ActivityMetadata::Activity) > 0;
}
// Counts from 0 up to but not including NONE, so the activities must be numbered without gaps and
// NONE must come after them. A new activity without an entry doesn't compile.
static_assert(std::ranges::all_of(std::views::iota(0, int(NONE)), HasMetadata),
              "each of eActivities needs a line in METADATA");

// The variant may match the character or any parameter, and the table's order decides, not that of
// the parameters: a dinner with PIZZA and SUSHI gets the SUSHI entry, which stands first. An empty
// variant fits every record of its kind, so it has to come after the specific entries of that
// kind, if there are any.
const ActivityMetadata* ActivityMetadata::Find(const TobikKT::Activity& record) {
    const auto matches = [&](const ActivityMetadata& metadata) {
        return metadata.Activity == record.ActivityEnum &&
               (metadata.Variant.empty() || metadata.Variant == engine::NameOf(record.Character) ||
                std::ranges::find(record.Parameters, metadata.Variant) != record.Parameters.end());
    };
    const auto found = std::ranges::find_if(METADATA, matches);
    return found == std::end(METADATA) ? nullptr : found;
}

const ActivityMetadata& ActivityMetadata::FirstOf(GameEnums::eActivities activity) {
    // Dereferenced without a check, which the static_assert allows for real activities. NONE has
    // no entry and must not be passed.
    return *std::ranges::find(METADATA, activity, &ActivityMetadata::Activity);
}

} // namespace Plumo
