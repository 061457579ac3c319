/*
 * Turns a constant table of rows into the catalogue of activities, and picks one of the in-game
 * music names at random. The catalogue is a table of tables keyed by record name. It is built on
 * the first call, and later calls return a reference to the same object.
 */
#include "flow/game_definitions.h"

#include "core/math/shuffler.h"

namespace Plumo {

using namespace engine;

const Table& GameConstants::DefaultActivities() {
    struct Row {
        const char *Record, *Name, *Character;
        std::array<const char*, 3> Parameters;
        bool Required;
        const char* Room;
    };
    // Several records may share a Name, as the five dinners do, but each needs its own Record,
    // because that is the key. Name and Room are spelled like the entries of eActivities and
    // eRooms; they are plain strings here, so the compiler doesn't notice a misspelt one.
    static constexpr Row ROWS[] = {
        {"DINNER_1", "DINNER", "", {"SALAD", "PIZZA", "WATERMELON"}, false, "KITCHEN"},
        {"DINNER_2", "DINNER", "", {"YELLOW_SOUP", "SUSHI", "VANILLA_MUFFIN"}, false, "KITCHEN"},
        {"DINNER_3", "DINNER", "", {"TOMATOES", "BURGER", "BANANAS"}, false, "KITCHEN"},
        {"DINNER_4", "DINNER", "", {"BABY_CARROTS", "SPAGHETTI", "PINK_PUDDING"}, false, "KITCHEN"},
        {"DINNER_5", "DINNER", "", {"CHEESE_CRACKERS", "CHICKEN", "APPLE"}, false, "KITCHEN"},
        {"BATH_TOBIK", "BATH", "TOBIK", {}, false, "BATHROOM"},
        {"BATH_MIRRA", "BATH", "MIRRA", {}, false, "BATHROOM"},
        {"STORY", "STORY", "", {}, false, "MIRRA_ROOM"},
        {"KISS_RUZI_RERID_TOBIK", "KISS_RUZI_RERID", "TOBIK", {}, true, "TOBIK_ROOM"},
        {"KISS_RUZI_RERID_MIRRA", "KISS_RUZI_RERID", "MIRRA", {}, true, "MIRRA_ROOM"},
        {"PYJAMAS", "PYJAMAS", "", {}, false, "TOBIK_ROOM"},
        {"TEDDY", "TEDDY", "", {}, false, "TOBIK_ROOM"},
        {"SHEEP", "SHEEP", "", {}, true, "TOBIK_ROOM"},
        {"TEETH_BRUSHING", "TEETH_BRUSHING", "", {}, false, "BATHROOM"},
        {"SHOOTING_STARS", "SHOOTING_STARS", "", {}, false, "TOBIK_ROOM"},
        {"CLEAN_UP_YOUR_ROOM", "CLEAN_UP_YOUR_ROOM", "", {}, false, "MIRRA_ROOM"},
        {"TIBBET", "TIBBET", "", {}, false, "TOBIK_ROOM"},
        {"LULLABY", "LULLABY", "", {}, true, "MIRRA_ROOM"},
        {"CONSTELLATIONS", "CONSTELLATIONS", "", {}, false, "MIRRA_ROOM"},
        {"HANDS_WASHING", "HANDS_WASHING", "", {}, false, "BATHROOM"},
    };
    static const Table activities = [] {
        Table table;
        for (const Row& row : ROWS) {
            List parameters;
            // Slots that a row leaves out are null pointers and are skipped: DINNER_1 gives a list
            // of three names, BATH_TOBIK with its {} an empty list.
            for (const char* parameter : row.Parameters)
                if (parameter) parameters.push_back(parameter);
            // MoreApps has no column in the rows: every record gets the same value.
            table.Set(row.Record, Table{{"Name", row.Name},
                                        {"Character", row.Character},
                                        {"Parameters", std::move(parameters)},
                                        {"Required", row.Required},
                                        {"Room", row.Room},
                                        {"MoreApps", "NONE"}});
        }
        return table;
    }();
    return activities;
}

std::string GenericFunctions::GetRandomInGameMusic() {
    return GetRandomObjectFromArray(GameConstants::INGAME_MUSIC);
}

} // namespace Plumo
