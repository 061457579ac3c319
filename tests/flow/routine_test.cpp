// The routine of an evening: which four activities it has.
#include "engine/objects/random.h"
#include "engine/objects/runtime.h"
#include "flow/activity_manager.h"
#include "services/configuration/configuration_manager.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

using namespace TobikKT;

// Draws routines from the activity catalogue and checks the rules that an evening must keep, then
// checks how activity records and whole catalogues are read. Random is seeded before drawing, so a
// failure can be repeated from the seed in its message. The size of the built-in catalogue is
// taken from the defaults themselves and serves twice: as proof that the manager uses them when
// nothing is configured, and as the mark of a fallback when a configuration is invalid.
static const size_t OWN_CATALOGUE = Plumo::GameConstants::DefaultActivities().Size();

// What must hold for every evening, checked over a year of evenings with many seeds.
TEST(Routines, MeetAllConstraints) {
    engine::Runtime runtime;
    const Activities& catalogue = Plumo::ActivityManager::Instance().AllActivities();
    ASSERT_EQ(catalogue.size(), OWN_CATALOGUE);
    EXPECT_GE(OWN_CATALOGUE, 20u) << "activities are missing";
    for (uint64_t seed = 1; seed <= 50; ++seed) {
        engine::Random::Seed(seed);
        Activities before;
        for (int evening = 0; evening < 60; ++evening) {
            // The first evening of a seed has no predecessor and gets null; the later ones get the
            // evening before, whose activities they have to avoid.
            Routine routine(catalogue, evening ? &before : nullptr);
            const Activities& now = routine.GetActivities();
            ASSERT_EQ(now.size(), 4u) << "seed " << seed << ", evening " << evening;
            std::set<eActivities> kinds;
            std::set<eRooms> rooms;
            int required = 0;
            for (const ActivityRef& activity : now) {
                kinds.insert(activity->ActivityEnum);
                rooms.insert(activity->Room);
                required += activity->Required;
                // Compares names, not kinds, so a differently named activity of the same kind may
                // follow on the next evening. Teeth brushing alone may come again unchanged.
                const bool wasThere = std::ranges::any_of(
                    before, [&](const auto& old) { return old->ActivityName == activity->ActivityName; });
                EXPECT_TRUE(!wasThere || activity->ActivityEnum == eActivities::TEETH_BRUSHING)
                    << activity->ActivityName;
                EXPECT_FALSE(activity->IsCompleted);
            }
            EXPECT_EQ(kinds.size(), 4u);
            // Exactly one of the four is a required activity; the sum counts the flags.
            EXPECT_EQ(required, 1);
            EXPECT_GE(rooms.size(), 2u);
            // Rooms() has four entries even if the evening uses just two different rooms, so its
            // size says nothing about variety.
            EXPECT_EQ(routine.Rooms().size(), 4u);
            // Copied because `now` refers into the routine, which ends with this pass of the loop.
            before = now;
        }
    }
}

// Dinner adds teeth brushing without a check of its room. When a configured catalogue has both in the same room, a whole
// evening may be drawn there, until one activity is replaced.
TEST(Routines, AreNeverInASingleRoom) {
    engine::Runtime runtime;
    Activities catalogue;
    for (const auto& [name, room] : {std::pair{"BATH", "BATHROOM"},
                                     {"DINNER", "BATHROOM"},
                                     {"TEETH_BRUSHING", "BATHROOM"},
                                     {"TEDDY", "TOBIK_ROOM"}})
        catalogue.push_back(std::make_shared<Activity>(name, engine::Table{{"Name", name}, {"Room", room}}));
    for (uint64_t seed = 1; seed <= 100; ++seed) {
        engine::Random::Seed(seed);
        const Routine routine(catalogue, nullptr);
        std::set<eRooms> rooms;
        for (const ActivityRef& activity : routine.GetActivities()) rooms.insert(activity->Room);
        // The catalogue knows only two rooms, and TEDDY is the only activity outside the bathroom.
        // Two rooms therefore mean that TEDDY got into the routine.
        EXPECT_EQ(rooms.size(), 2u) << "seed " << seed;
    }
}

TEST(ActivityRecords, UnknownNamesAreRejected) {
    EXPECT_THROW(Activity("X", {{"Name", "SWIMMING"}}), engine::InvalidCast);
    // The record's own name may differ from its "Name", which selects the kind. "Required" is
    // given as text and still has to become a bool.
    const Activity bath(
        "BATH_MIRRA",
        {{"Name", "BATH"}, {"Character", "MIRRA"}, {"Required", "True"}, {"Parameters", engine::List{"A"}}});
    EXPECT_EQ(bath.Character, eCharacters::MIRRA);
    EXPECT_TRUE(bath.Required);
    EXPECT_EQ(bath.Parameters, std::vector<std::string>{"A"});
}

TEST(ActivityRecords, AnInvalidCatalogueFallsBackToTheDefault) {
    // A valid catalogue replaces the default instead of adding to it, hence the count of 1. The
    // room in the third case is the one the first case accepts, so there it is the name NONE that
    // is refused.
    const std::pair<const char*, size_t> CASES[] = {
        {R"({"Activities": {"ONLY": {"Name": "TEDDY", "Room": "TOBIK_ROOM"}}})", 1},
        {R"({"Activities": {"ONLY": {"Name": "SWIMMING"}}})", OWN_CATALOGUE},
        {R"({"Activities": {"TEDDY": {"Name": "NONE", "Room": "TOBIK_ROOM"}}})", OWN_CATALOGUE},
        {R"({"Activities": {}})", OWN_CATALOGUE},
        {R"({"Activities": "all"})", OWN_CATALOGUE},
        {"{}", OWN_CATALOGUE},
    };
    for (const auto& [configuration, count] : CASES) {
        engine::Runtime runtime({.Content = {"content", "build/content"}});
        // The configuration has to be in place before the manager is asked for its activities, and
        // a new runtime for each case keeps the previous one from showing through.
        PlumoStudios::Configurations::ConfigurationManager::Instance().UpdateCustomFile(configuration);
        EXPECT_EQ(Plumo::ActivityManager::Instance().AllActivities().size(), count) << configuration;
    }
}
