#pragma once
// What every activity reports and says at the same moments, a line of one table for each (activity_book.cpp). The base
// view keeps it: an activity neither logs its time and steps nor says its first lines itself.
#include "flow/activity_manager.h"
#include "media/vo_constants.h"
#include "services/telemetry/event_catalogue.h"

#include <array>
#include <span>
#include <string_view>

namespace Plumo {

enum class eStepLog {
    EACH,              // every finished step, with its number
    EACH_AND_AT_CLOSE, // and the number once more when the view closes
    AT_CLOSE           // the whole game is one step: 1 when it was finished, else 0
};

struct ActivityBook {
    GameEnums::eActivities Activity;
    std::string_view Variant; // the record's character or one of its parameters; empty: all that are left
    const sVOLine& Icon;      // said by its icon on the house map
    Telemetry::ActivityEvents Events;
    eStepLog Log;
    std::array<const sVOLine*, 2> Launch{}; // said when the game begins
    std::span<const sVOLine> End{};         // one of them is said by PlayEndVO and FinishGame
    std::span<const sVOLine> Praise = VOConstants::CORRECT_ACTIONS; // one of them after each finished step
    bool IsTimedFromBegin = false; // the time runs from the game's begin, not from when the view is there

    static const ActivityBook* Find(const TobikKT::Activity& record); // null for a variant that has none
    // Its first line. Every variant has the same icon, and every dinner the same praise; other words may name a child.
    static const ActivityBook& AnyOf(GameEnums::eActivities activity);
    static const sVOLine& IconLine(GameEnums::eActivities activity) { return AnyOf(activity).Icon; }
};

} // namespace Plumo
