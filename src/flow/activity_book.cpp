/*
 * Holds the constant table of what the activities log and say, and looks lines up in it. Find
 * takes a whole record and picks the line for its variant, while AnyOf needs only the activity and
 * takes the first line that has it. Both go through the table from the top, so the order of lines
 * matters: a line with an empty variant fits every record of its activity and would hide lines for
 * single variants below it.
 */
#include "flow/activity_book.h"

#include <algorithm>
#include <ranges>

namespace Plumo {

using namespace VOConstants;
using namespace Telemetry;
using enum GameEnums::eActivities;
using enum eStepLog;

// Makes a list of one without copying the line. The span only points to it, so the line must
// outlive the table, as a constant does; a temporary would leave the span dangling.
static constexpr std::span<const sVOLine> Only(const sVOLine& line) { return {&line, 1}; }

// An activity without a launch or end line here plays its own: one that depends on the game, or that
// something waits for.
static constexpr ActivityBook BOOKS[] = {
    {BATH, "TOBIK", BATH_TOBIK_ICON, Activity_BathTobik, EACH, {&BATH_TOBIK_LAUNCH}, Only(BATH_TOBIK_END)},
    {BATH, "MIRRA", BATH_TOBIK_ICON, Activity_BathMirra, EACH, {&BATH_MIRRA_LAUNCH}, Only(BATH_MIRRA_END)},
    {HANDS_WASHING,
     "",
     ROOMS_MENU_START_HANDS,
     Activity_HandWash,
     EACH,
     {&HANDWASHING_LAUNCH, &HANDWASHING_RINSE_1_SCENE},
     Only(HANDWASHING_END)},
    {.Activity = TEETH_BRUSHING,
     .Icon = ROOMS_MENU_START_TEETH,
     .Events = Activity_Toothbrush,
     .Log = EACH_AND_AT_CLOSE,
     .Launch = {&TOOTHBRUSH_LAUNCH, &TOOTHBRUSH_NO_BRUSH},
     .End = Only(TOOTHBRUSH_END),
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
     Only(CLEANUP_END)},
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
     Only(STORY_TOBIK_END)},
    {STORY,
     "MIRRA",
     ROOMS_MENU_START_STORY,
     Activity_Puzzle,
     AT_CLOSE,
     {&STORY_MIRRA_LAUNCH},
     Only(STORY_MIRRA_END)},
    {TEDDY, "", ROOMS_MENU_START_TEDDY, Activity_TeddyBear, AT_CLOSE, {}, Only(TEDDY_END2)},
    {KISS_RUZI_RERID,
     "TOBIK",
     ROOMS_MENU_START_KISSRUZIRERID,
     Activity_TobikRuzirerid,
     AT_CLOSE,
     {&KISSRUZIRERID_TOBIK_LAUNCH},
     Only(KISSRUZIRERID_TOBIK_END)},
    {KISS_RUZI_RERID,
     "MIRRA",
     ROOMS_MENU_START_KISSRUZIRERID,
     Activity_MirraRuzirerid,
     AT_CLOSE,
     {&KISSRUZIRERID_MIRRA_LAUNCH},
     Only(KISSRUZIRERID_MIRRA_END)},
    {.Activity = LULLABY,
     .Icon = LULLABY_ICON,
     .Events = Activity_Lullabye,
     .Log = AT_CLOSE,
     .Launch = {&LULLABY_LAUNCH, &LULLABY_STRING},
     .End = Only(LULLABY_END),
     .IsTimedFromBegin = true},
    {SHEEP, "", SHEEP_ICON, Activity_CountingSheep, AT_CLOSE, {&SHEEP_LAUNCH}, Only(SHEEP_END)},
};

// Takes an int because the check below counts through the enum's values as numbers, from 0 up to
// but not including NONE. It runs at compile time, so a new activity without a line stops the
// build.
static constexpr bool HasBook(int activity) {
    return std::ranges::count(BOOKS, GameEnums::eActivities(activity), &ActivityBook::Activity) > 0;
}
static_assert(std::ranges::all_of(std::views::iota(0, int(NONE)), HasBook),
              "each of eActivities needs a line in BOOKS");

// The variant may be the name of the record's character or any of its parameters. A DINNER record
// with the parameter "PIZZA" gets the pizza line; one that names none of the five dishes gets
// null, since DINNER has no line with an empty variant. The result points into the table and stays
// valid for the whole run.
const ActivityBook* ActivityBook::Find(const TobikKT::Activity& record) {
    const auto isMeant = [&](const ActivityBook& book) {
        return book.Activity == record.ActivityEnum &&
               (book.Variant.empty() || book.Variant == engine::NameOf(record.Character) ||
                std::ranges::find(record.Parameters, book.Variant) != record.Parameters.end());
    };
    const auto found = std::ranges::find_if(BOOKS, isMeant);
    return found == std::end(BOOKS) ? nullptr : found;
}

// The result of the search is used without a test, which relies on the compile-time check above.
// That check leaves out NONE, so NONE must not be passed.
const ActivityBook& ActivityBook::AnyOf(GameEnums::eActivities activity) {
    return *std::ranges::find(BOOKS, activity, &ActivityBook::Activity);
}

} // namespace Plumo
