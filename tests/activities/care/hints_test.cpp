// When the care activities show and speak their hints while nothing is touched.
#include "activities/care/activity_test.h"
#include "log_capture.h"

using namespace engine;
using namespace Plumo;

class HintsTest : public ActivityTest {};

TEST_F(HintsTest, TheFirstSpokenHintComesOnTime) {
    // Files in the temporary content stand in for the usual ones; this one shortens the scenes'
    // fade to half a second, while the empty one leaves the configuration as it is.
    const TemporaryContent shortFade{
        {"resources/Configs/Configurations.json", R"({ "ScenesFadeDuration": 0.5 })"}},
        usual;
    const struct {
        const char *Record, *Line;
        const TemporaryContent& Configuration;
        double Quiet, Heard; // seconds from the moment when the view is open
    } cases[] = {{"TIBBET", "MYROUTINE_TIBBET_ICON", shortFade, 0.5, 2.5},
                 {"CLEAN_UP_YOUR_ROOM", "CLEANUP_HINT", usual, 7.5, 9.5}};
    for (const auto& c : cases) {
        Open(c.Record, {}, &c.Configuration);
        LogCapture log;
        m_Runtime->RunFor(c.Quiet);
        EXPECT_EQ(log.Take().find(c.Line), std::string::npos) << c.Line << " comes too early";
        // Only the rest of the time is run, so both times count from the opening: for TIBBET 0.5
        // seconds in silence, then 2 more to reach 2.5.
        m_Runtime->RunFor(c.Heard - c.Quiet);
        EXPECT_NE(log.Take().find(c.Line), std::string::npos) << c.Line;
        // The runtime of a case ends here, before the next case calls Open.
        m_Runtime.reset();
    }
}

TEST_F(HintsTest, ClosingAnUnusedDrawerShowsTheNextHintAtOnce) {
    Open("PYJAMAS");
    const auto tapSign = [&] {
        // The place is read again at each tap. Scripts take whole numbers, so the fraction is cut
        // off.
        const Vector3 sign = Scenes::FindObject("TopSign")->Position();
        Play("a+" + std::to_string(int(sign.x)) + "," + std::to_string(int(sign.y)) + " a-");
    };
    m_Runtime->RunFor(8); // the first words are over
    tapSign();
    m_Runtime->RunFor(2);
    EXPECT_FALSE(Scenes::FindObject("TappingHand"));
    tapSign();
    m_Runtime->RunFor(1.1);
    EXPECT_TRUE(Scenes::FindObject("TappingHand"));
}
