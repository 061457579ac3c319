// The kiss activity on its own scene. Each kiss is tapped as soon as it appears.
#include "activities/bedtime/kiss/kiss_activity_view.h"
#include "engine/data_folder.h"
#include "engine/host/input.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "media/vo_controller.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

// Plays the whole game once for each of five seeds and taps a kiss in the frame in which it is
// found. The captured log is then the evidence: no voice line may have been cut off, and both the
// feedback line and the end line must have been spoken.
class KissTest : public DataFolder {};

TEST_F(KissTest, QuickKissesDoNotInterruptVoiceLines) {
    for (uint64_t seed = 1; seed <= 5; ++seed) {
        LogCapture log;
        Runtime runtime({.Content = {"content", "build/content"}, .Seed = seed});
        Scenes::Load("KissGoodNight"); // the flow opens its view
        const KissRuziReridGameState* game = nullptr;
        for (int i = 0; i < 3600 && !(game && game->IsOver()); ++i) {
            runtime.Frame();
            VOController::Instance().m_Verbose = true; // it is the scene's own
            if (!game) game = Scenes::FindFirst<KissRuziReridGameState>();
            const Kiss* kiss = game ? game->CurrentKiss() : nullptr;
            if (!kiss || kiss->IsTapped()) continue;
            for (const auto touch : {Input::eTouch::DOWN, Input::eTouch::UP}) {
                // The kiss's position counts from the middle of the screen, the touch from a
                // corner: a kiss at (0, 0) is touched at (512, 384).
                Input::Touch(1, touch, Vector2(kiss->Owner().Position()) + Vector2(512, 384));
                runtime.Frame();
            }
        }
        // The end line is looked for below, so the log is taken only after ten more seconds.
        runtime.RunFor(10);
        const std::string heard = log.Take();
        EXPECT_EQ(heard.find("interupted"), heard.npos) << "seed " << seed << "\n" << heard;
        for (const char* line : {"Voice: KISSRUZIRERID_TOBIK_FDBCK", "Voice: KISSRUZIRERID_TOBIK_END"})
            EXPECT_NE(heard.find(line), heard.npos) << line << ", seed " << seed;
    }
}
