#pragma once
// Telemetry events and voice lines that all activities have at the same moments: one table entry for each
// (activity_metadata.cpp). ActivityView reports and plays them, so activities don't do that themselves.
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

struct ActivityMetadata {
    GameEnums::eActivities Activity;
    std::string_view Variant; // the record's character or one of its parameters; empty: all others
    const sVOLine& Icon;      // said by its icon on the house map
    Telemetry::ActivityEvents Events;
    eStepLog Log;
    std::array<const sVOLine*, 2> Launch{}; // said when the game begins
    std::span<const sVOLine> End{};         // one of them is said by PlayEndVO and FinishGame
    std::span<const sVOLine> Praise = VOConstants::CORRECT_ACTIONS; // one of them after each finished step
    bool IsTimedFromBegin = false; // time is measured from OnGameBegin instead of OnViewLoaded

    static const ActivityMetadata* Find(const TobikKT::Activity& record); // null for a variant that has none
    // The activity's first entry. Use only what all variants share: the icon's line, and for dinners the praise. Other
    // lines may name a child.
    static const ActivityMetadata& FirstOf(GameEnums::eActivities activity);
    static const sVOLine& IconLine(GameEnums::eActivities activity) { return FirstOf(activity).Icon; }
};

} // namespace Plumo
