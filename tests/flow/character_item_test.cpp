/*
 * Draws random items for thirty evenings within one installation, then once more with every item
 * marked as used, to show that the choice doesn't repeat itself or run dry.
 */
#include "flow/character_item.h"

#include "services/saving/test_installation.h"

#include <gtest/gtest.h>

#include <set>

using Plumo::CharacterItem;

TEST(CharacterItems, RotateAndNeverRunOut) {
    const std::vector<CharacterItem> items{{"moon"}, {"sun"}, {"star"}};
    TestInstallation installation;
    installation.Run([&](Plumo::SaveManager&) {
        std::set<std::string> round;
        std::string last;
        for (int evening = 0; evening < 30; ++evening) {
            const std::string key = CharacterItem::GetRandomItem(items).m_key;
            EXPECT_NE(key, last) << "in evening " << evening;
            // The first three draws must use up all three items before one may come again, hence
            // the size of 3 below.
            if (evening < 3) round.insert(key);
            last = key;
        }
        EXPECT_EQ(round.size(), 3u);
    });
    // The configuration overrides saved values: here, it says that each item was used.
    installation.AddContent("resources/Configs/SaveManager.json",
                            R"({"SaveManagerOverrides": {"moon": true, "sun": true, "star": true}})");
    installation.Run([&](Plumo::SaveManager&) { CharacterItem::GetRandomItem(items); });
}
