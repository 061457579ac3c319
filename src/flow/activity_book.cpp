#include "flow/activity_book.h"

#include <algorithm>

namespace Plumo {

using namespace VOConstants;
using namespace Telemetry;
using enum GameEnums::eActivities;
using enum eStepLog;

static constexpr std::span<const sVOLine> Only(const sVOLine& line) { return {&line, 1}; }

// Without a launch or end line here, the activity says its own: a choice, or a line that something waits for.
static constexpr ActivityBook BOOKS[] = {
    {BATH, "TOBIK", Activity_BathTobik, EACH, {&BATH_TOBIK_LAUNCH}, Only(BATH_TOBIK_END)},
    {BATH, "MIRRA", Activity_BathMirra, EACH, {&BATH_MIRRA_LAUNCH}, Only(BATH_MIRRA_END)},
    {HANDS_WASHING,
     "",
     Activity_HandWash,
     EACH,
     {&HANDWASHING_LAUNCH, &HANDWASHING_RINSE_1_SCENE},
     Only(HANDWASHING_END)},
    {.Activity = TEETH_BRUSHING,
     .Events = Activity_Toothbrush,
     .Log = EACH_AND_AT_CLOSE,
     .Launch = {&TOOTHBRUSH_LAUNCH, &TOOTHBRUSH_NO_BRUSH},
     .End = Only(TOOTHBRUSH_END),
     .IsTimedFromBegin = true},
    {PYJAMAS, "", Activity_Pyjamas, AT_CLOSE, {&PYJAMA_LAUNCH}, {}, PYJAMA_POSITIVE_FEEDBACK},
    {DINNER, "SUSHI", Activity_Sushi, EACH, {}, DINNER_END},
    {DINNER, "BURGER", Activity_Hamburger, EACH, {}, DINNER_END},
    {DINNER, "PIZZA", Activity_Pizza, EACH, {}, DINNER_END},
    {DINNER, "SPAGHETTI", Activity_Spaghetti, EACH, {}, DINNER_END},
    {DINNER, "CHICKEN", Activity_FriedRice, EACH, {}, DINNER_END},
    {TIBBET, "", Activity_Cat, AT_CLOSE},
    {CLEAN_UP_YOUR_ROOM, "", Activity_ToyCleanUp, AT_CLOSE, {&CLEANUP_LAUNCH}, Only(CLEANUP_END)},
    {CONSTELLATIONS, "", Activity_StarMaze, AT_CLOSE, {&CONSTELLATIONS_LAUNCH}},
    {SHOOTING_STARS, "", Activity_ShootingStars, AT_CLOSE, {&SHOOTING_STARS_TAP}},
    {STORY, "TOBIK", Activity_Puzzle, AT_CLOSE, {&STORY_TOBIK_LAUNCH}, Only(STORY_TOBIK_END)},
    {STORY, "MIRRA", Activity_Puzzle, AT_CLOSE, {&STORY_MIRRA_LAUNCH}, Only(STORY_MIRRA_END)},
    {TEDDY, "", Activity_TeddyBear, AT_CLOSE, {}, Only(TEDDY_END2)},
    {KISS_RUZI_RERID,
     "TOBIK",
     Activity_TobikRuzirerid,
     AT_CLOSE,
     {&KISSRUZIRERID_TOBIK_LAUNCH},
     Only(KISSRUZIRERID_TOBIK_END)},
    {KISS_RUZI_RERID,
     "MIRRA",
     Activity_MirraRuzirerid,
     AT_CLOSE,
     {&KISSRUZIRERID_MIRRA_LAUNCH},
     Only(KISSRUZIRERID_MIRRA_END)},
    {.Activity = LULLABY,
     .Events = Activity_Lullabye,
     .Log = AT_CLOSE,
     .Launch = {&LULLABY_LAUNCH, &LULLABY_STRING},
     .End = Only(LULLABY_END),
     .IsTimedFromBegin = true},
    {SHEEP, "", Activity_CountingSheep, AT_CLOSE, {&SHEEP_LAUNCH}, Only(SHEEP_END)},
};

const ActivityBook* ActivityBook::Find(const TobikKT::Activity& record) {
    const auto isMeant = [&](const ActivityBook& book) {
        return book.Activity == record.ActivityEnum &&
               (book.Variant.empty() || book.Variant == engine::NameOf(record.Character) ||
                std::ranges::find(record.Parameters, book.Variant) != record.Parameters.end());
    };
    const auto found = std::ranges::find_if(BOOKS, isMeant);
    return found == std::end(BOOKS) ? nullptr : found;
}

} // namespace Plumo
