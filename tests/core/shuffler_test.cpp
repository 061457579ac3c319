#include "core/math/shuffler.h"

#include "engine/objects/runtime.h"

#include <gmock/gmock.h>

using namespace Plumo;

TEST(Shuffles, NeverRepeatThemselves) {
    engine::Runtime runtime;
    for (const int count : {1, 2, 3, 7}) {
        const std::string key = "key" + std::to_string(count);
        int last = count > 1 ? count - 1 : -1; // the first one is never the last index
        std::vector<int> seen(size_t(count), 0);
        for (int i = 0; i < count * 50; ++i) {
            // A later count is ignored
            const int index = GenericFunctions::GetShuffledIndex(key, i ? 99 : count);
            EXPECT_TRUE(count == 1 || index != last);
            last = index;
            ++seen.at(size_t(index));
        }
        EXPECT_THAT(seen, testing::Each(50));
    }
}
