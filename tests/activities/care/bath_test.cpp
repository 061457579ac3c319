// The bath on its own scene, washed by scripted fingers.
#include "activities/care/bath/bath_activity_view.h"
#include "activities/care/bath/bath_toy.h"
#include "activities/care/grooming/anchors_finder.h"
#include "activities/care/grooming/custom_tools.h"
#include "engine/animation/tween.h"
#include "engine/data_folder.h"
#include "engine/graphics/collider.h"
#include "engine/host/input.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "flow/activity_manager.h"
#include "flow/flow_manager.h"
#include "flow/game_definitions.h"
#include "log_capture.h"
#include "media/audio_manager.h"
#include "notification_recorder.h"
#include "presentation/animation/pulse_hint.h"
#include "presentation/sprites/plumo_sprite.h"
#include "presentation/touch/touch_manager.h"

#include <gtest/gtest.h>

#include <sstream>

using namespace engine;
using namespace Plumo;
using eState = GroomingActivityController::eState;

namespace {

constexpr Vector2 MIDDLE(512, 384); // of the screen, in pixels

// Runs the bath scene and lets a test act on two levels: real finger events that go through the
// input, or shortcuts such as SoapAll that change the dirt directly.
class Bath {
public:
    explicit Bath(uint64_t seed = 5)
        : m_Runtime({.Content = {"content", "build/content"}, .Seed = seed}) {
        Scenes::Load("BathActivity"); // the flow opens its view
        WaitForView();
    }
    // The old view is forgotten first, otherwise a bath that is still open would end the loop at
    // once. A current view of another type casts to null, so the wait goes on until a bath view is
    // open or 1200 frames have passed.
    void WaitForView() {
        m_View = nullptr;
        for (int i = 0; i < 1200 && !(m_View && m_View->State() == View::eStateId::OPENED); ++i) {
            m_Runtime.Frame();
            if (!FlowManager::IsInstanceNull())
                m_View = dynamic_cast<BathActivityView*>(FlowManager::Instance().CurrentView());
        }
    }
    void Frame() { m_Runtime.Frame(); }
    // Sixty frames make a second, so 0.1 runs six frames; a fraction of a frame counts as a whole
    // one.
    void RunFor(double seconds) {
        for (int i = 0; i < seconds * 60; ++i) Frame();
    }

    // The name has to belong to an object below the view that carries a Tool, because both lookups
    // are dereferenced at once.
    template <class Tool> Tool& Find(const char* name) {
        return *m_View->Owner().Child(name)->FindComponent<Tool>();
    }
    GroomingActivityController& Controller() { return *m_View->FindComponent<GroomingActivityController>(); }
    GroomingActivityDirtController& Dirt() { return *Controller().DirtController(); }

    // One finger's event and the frame that brings it; places are in the world.
    void Down(Vector2 position, uint64_t finger = 1) { Touch(Input::eTouch::DOWN, position, finger); }
    void MoveTo(Vector2 position, uint64_t finger = 1) { Touch(Input::eTouch::MOVE, position, finger); }
    void Up(Vector2 position, uint64_t finger = 1) { Touch(Input::eTouch::UP, position, finger); }
    static Vector2 MiddleOf(const Component& component) {
        return Vector2(component.FindComponent<Collider>()->WorldBounds().Center());
    }

    // Marks each piece as soaped without finger or drops. The controller notices by itself that
    // the step is complete, so observers are notified and a held soap is released.
    void SoapAll() {
        for (const auto& piece : Dirt().DirtPieces()) piece->Soap();
    }
    void RinseAll() { Dirt().SetAllRinsed(); }

    // The voice lines since the last call.
    std::string VoiceLines() {
        std::istringstream lines(m_Log.Take());
        std::string heard;
        // The prefix is seven characters long, so "Voice: BATH_TOBIK_SCENE1" adds
        // "BATH_TOBIK_SCENE1 ". The space after each name keeps several lines apart in the
        // expected text.
        for (std::string line; std::getline(lines, line);)
            if (line.starts_with("Voice: ")) heard += line.substr(7) + " ";
        return heard;
    }

    Ref<BathActivityView> m_View;

private:
    // World positions have their origin in the middle of the screen, so (0, 40) is sent as (512,
    // 424). The frame afterwards lets the game handle the event before the test looks at the
    // result.
    void Touch(Input::eTouch touch, Vector2 position, uint64_t finger) {
        Input::Touch(finger, touch, position + MIDDLE);
        Frame();
    }
    // Declared before the runtime, so it captures from before the runtime is built until after it
    // is gone.
    LogCapture m_Log;
    Runtime m_Runtime;
};

class BathTest : public DataFolder {};

} // namespace

// Goes through all three steps in order. The first two are completed by shortcuts while the tool
// is held, the last by really rubbing with the towel.
TEST_F(BathTest, EachStepNotifiesOnceAndReleasesTheTool) {
    Bath bath;
    NotificationRecorder listener;
    bath.Controller().RegisterObserver(&listener);
    auto& soap = bath.Find<CustomSoap>("PinkSoap");
    auto& shower = bath.Find<CustomActivityShower>("Shower");
    auto& towel = bath.Find<CustomTowel>("CoralTowel");

    bath.Down(Bath::MiddleOf(shower)); // not yet its turn
    EXPECT_FALSE(shower.IsTouched());
    bath.Up(Bath::MiddleOf(shower));

    const Vector2 home = Bath::MiddleOf(soap);
    bath.Down(home);
    bath.MoveTo({0, 40});
    ASSERT_TRUE(soap.IsTouched());
    EXPECT_TRUE(AudioManager::Instance().IsLoopingSFXPlaying(CustomSoap::BUBBLE_TAG));
    bath.RinseAll(); // dry soap can't be rinsed
    EXPECT_EQ(listener.Received, "");
    // The second call finds everything soaped already and must not send a second SOAPED.
    bath.SoapAll();
    bath.SoapAll();
    EXPECT_EQ(listener.Received, "SOAPED ");
    EXPECT_FALSE(soap.IsTouched());
    bath.RunFor(0.1);
    EXPECT_FALSE(AudioManager::Instance().IsLoopingSFXPlaying(CustomSoap::BUBBLE_TAG));
    // The step took the soap out of the hand, so further moves of the same finger must not drag it
    // along; it has to travel home instead.
    bath.MoveTo({100, 40}); // the finger is still down
    bath.RunFor(2);
    EXPECT_LT(glm::distance(Bath::MiddleOf(soap), home), 1);
    bath.Up({100, 40});

    bath.Down(Bath::MiddleOf(shower));
    ASSERT_TRUE(shower.IsTouched());
    bath.RinseAll();
    EXPECT_EQ(listener.Received, "SOAPED RINSED ");
    EXPECT_FALSE(shower.IsTouched());
    bath.Up({0, 0});
    bath.RunFor(1);

    bath.Down(Bath::MiddleOf(towel));
    // The two waves have different speeds, so the towel sweeps an area rather than a line: x from
    // -110 to 110 and y from -70 to 310. The limit of 2000 moves ends the loop if the dirt never
    // gets dry.
    for (int i = 0; i < 2000 && bath.m_View->NumberOfStepsCompleted() < 3; ++i)
        bath.MoveTo({std::sin(i * 0.31f) * 110, 120 + std::cos(i * 0.13f) * 190});
    EXPECT_EQ(listener.Received, "SOAPED RINSED CLEAN ");
    EXPECT_FALSE(towel.IsTouched());
    const auto& flow = FlowManager::Instance(); // between two views there is none
    // The bath has been left when its reference is null and the flow has a next view; either alone
    // could hold in the middle of the change. The wait is limited to 1200 frames.
    for (int i = 0; i < 1200 && (bath.m_View || !flow.CurrentView()); ++i) bath.Frame();
    ASSERT_TRUE(flow.CurrentView());
    EXPECT_EQ(flow.CurrentView()->Key(), "PLAY_MENU");
}

// Checks the fade at two moments: after 0.1 seconds the dirt must be paler than before but still
// visible, and after 0.6 seconds its alpha must be exactly zero.
TEST_F(BathTest, SoapedDirtFadesUnderTheShower) {
    Bath bath;
    bath.SoapAll();
    bath.Frame();
    const Renderer& dirt = *bath.Dirt().DirtPieces().front()->FindComponent<Renderer>();
    // Taken as the reference after one frame with soap, so the test doesn't depend on a particular
    // alpha for soaped dirt.
    const float soaped = dirt.GetAlpha();
    bath.RinseAll();
    bath.RunFor(0.1);
    EXPECT_GT(dirt.GetAlpha(), 0.01f) << "it vanished at once";
    EXPECT_LT(dirt.GetAlpha(), soaped);
    bath.RunFor(0.5);
    EXPECT_EQ(dirt.GetAlpha(), 0);
}

// The first six seconds hold the greeting and the first request. The next twelve must hold exactly
// one repetition, so the pause between requests can be neither much shorter nor much longer
// without failing here.
TEST_F(BathTest, StepLineIsRepeatedUntilTheStepIsDone) {
    Bath bath;
    bath.RunFor(6);
    EXPECT_EQ(bath.VoiceLines(), "BATH_TOBIK_LAUNCH BATH_TOBIK_SCENE1 ");
    bath.RunFor(12);
    EXPECT_EQ(bath.VoiceLines(), "BATH_TOBIK_SCENE1 ");
    bath.SoapAll();
    bath.RunFor(7);
    // Only the beginning of the praise is compared, because its ending may vary, while the request
    // for the next step must come last.
    const std::string heard = bath.VoiceLines();
    EXPECT_TRUE(heard.starts_with("CORRECT_ACTION_") && heard.ends_with(" BATH_TOBIK_SCENE2 ")) << heard;
}

TEST_F(BathTest, SoapsPulseInTurn) {
    Bath bath;
    // A soap at rest has its Shape at scale one; a difference of more than 0.01 counts as pulsing.
    const auto pulses = [&](const char* soap) {
        return glm::distance(bath.m_View->Owner().Child(soap)->Child("Shape")->LocalScale(), Vector3(1)) >
               0.01f;
    };
    bath.RunFor(0.9);
    EXPECT_TRUE(pulses("PinkSoap") && !pulses("MintSoap"));
    // Together with the run above this is 3.3 seconds after the start, when the turn has passed
    // from the pink soap to the mint one.
    bath.RunFor(2.4);
    EXPECT_TRUE(!pulses("PinkSoap") && pulses("MintSoap"));
}

// Finger 2 holds the mint soap, finger 1 the pink one, and finger 3 only visits the pink one.
// Later the towel is caught on its way home.
TEST_F(BathTest, OtherFingersDoNotTakeAHeldTool) {
    Bath bath;
    auto& soap = bath.Find<CustomSoap>("PinkSoap");
    auto& other = bath.Find<CustomSoap>("MintSoap");
    bath.Down(Bath::MiddleOf(other), 2);
    bath.MoveTo({-200, -200}, 2);
    bath.Down(Bath::MiddleOf(soap));
    bath.MoveTo({0, -150});
    EXPECT_TRUE(other.IsTouched()); // brother and sister soap together
    EXPECT_LT(glm::distance(Bath::MiddleOf(other), {-200, -200}), 1);
    bath.Down({5, -150}, 3); // another finger comes and goes on the same soap
    bath.MoveTo({0, -150}, 1);
    EXPECT_TRUE(soap.IsTouched());
    bath.Up({5, -150}, 3);
    bath.Up({0, -150});
    bath.RunFor(2);
    EXPECT_FALSE(soap.IsTouched());

    // The towel can be taken only after both earlier steps, so they are completed here.
    bath.SoapAll();
    bath.RinseAll();
    auto& towel = bath.Find<CustomTowel>("CoralTowel");
    const Vector2 rail = Bath::MiddleOf(towel);
    bath.Down(rail);
    bath.MoveTo({0, -250});
    bath.Up({0, -250});
    bath.RunFor(0.1); // it is moving back
    const Vector2 caught = Bath::MiddleOf(towel);
    // Proves that the towel is still on its way; if it were home already, the catch below would
    // test nothing.
    ASSERT_GT(glm::distance(caught, rail), 50);
    bath.Down(caught);
    // If the return movement kept running after the catch, the towel would have left the resting
    // finger within this second.
    bath.RunFor(1);
    EXPECT_LT(glm::distance(Bath::MiddleOf(towel), caught), 1);
    EXPECT_EQ(towel.FindInChildren<PlumoSprite>()->CurrentSprite(), "TowelCoralHeld");
    bath.Up(caught);
    bath.RunFor(2);
    EXPECT_LT(glm::distance(Bath::MiddleOf(towel), rail), 1);
    // MiddleOf drops the depth, so z has to be compared separately to see that the towel is fully
    // back.
    EXPECT_EQ(towel.Owner().Position().z, 45);
    EXPECT_EQ(towel.FindInChildren<PlumoSprite>()->CurrentSprite(), "TowelCoral");
}

// Removes the hints before a tool is touched and two steps are completed. Code that used a hint
// without asking whether it exists would fail here.
TEST_F(BathTest, HintsAreOptional) {
    Bath bath;
    for (auto* hint : bath.m_View->Owner().FindAllInChildren<PulseHint>(true)) DestroyNow(hint);
    auto& soap = bath.Find<CustomSoap>("PinkSoap");
    bath.Down(Bath::MiddleOf(soap));
    bath.Up({0, 0});
    bath.SoapAll();
    bath.RinseAll();
    EXPECT_EQ(bath.m_View->NumberOfStepsCompleted(), 2);
}

TEST_F(BathTest, CharacterReactsToTouchesAndSteps) {
    Bath bath;
    const auto eyes = [&] {
        return bath.m_View->Owner()
            .Child("Tobik/Body/Head/Eyes")
            ->FindComponent<PlumoSprite>()
            ->CurrentSprite();
    };
    bath.RunFor(0.5); // a blink
    // This finger is on no tool: the eyes follow it to either side and look ahead again when it is
    // lifted.
    bath.Down({-300, 100});
    EXPECT_EQ(eyes(), "EyesLeft");
    bath.MoveTo({300, 100});
    EXPECT_EQ(eyes(), "EyesRight");
    bath.Up({300, 100});
    EXPECT_EQ(eyes(), "EyesOpen");

    // The shower refuses a finger until the dirt is soaped, so this has to come before the touch.
    bath.SoapAll();
    bath.Down(Bath::MiddleOf(bath.Find<CustomActivityShower>("Shower")));
    bath.RunFor(0.2);
    EXPECT_EQ(eyes(), "EyesClosed"); // water runs
    bath.Up({0, 0});
    bath.RunFor(1);
    EXPECT_EQ(eyes(), "EyesOpen");
    bath.RinseAll();
    // Dry is accepted only after rinsing; drying each piece completes the last step, which makes
    // the character happy.
    for (const auto& piece : bath.Dirt().DirtPieces()) piece->Dry();
    bath.RunFor(0.2);
    EXPECT_EQ(eyes(), "EyesHappy");
}

TEST_F(BathTest, ShowerFacesTheCharacterAndStaysUnderTheFinger) {
    Bath bath;
    bath.SoapAll();
    auto& shower = bath.Find<CustomActivityShower>("Shower");
    // The touch is deliberately away from the middle, so the test would notice a tool that is
    // simply centred on the finger.
    const Vector2 grip = Bath::MiddleOf(shower) + Vector2(-40, 60);
    const float offset = shower.DropCenter().x - shower.Owner().Position().x;
    bath.Down(grip);
    // The places cross the middle in both directions, by small steps and by wide jumps, and stay
    // on one side for a few pixels, where the shower must not flip back.
    for (const float x : {180.0f, 20.0f, -20.0f, -21.0f, -22.0f, -200.0f, -10.0f, 10.0f, 300.0f}) {
        bath.MoveTo({x, 0});
        const bool isLeftOfChild = x < 0;
        EXPECT_EQ(shower.Owner().LocalScale().x, isLeftOfChild ? -1 : 1) << x;
        EXPECT_FLOAT_EQ(shower.DropCenter().x - shower.Owner().Position().x, isLeftOfChild ? -offset : offset)
            << x;
        // Mirroring swings the grip to the other side of the object, so the position has to make
        // up for it. If the grip sat 30 to the right, a finger at -20 would need the mirrored
        // object at 10 instead of -50.
        EXPECT_NEAR(shower.Owner().Child("Grip")->Position().x, x, 0.01f);
    }
    bath.Up({300, 0});
}

// A minute of showering: the number of drops stays below its limit, and none is left at the end.
TEST_F(BathTest, ActiveDropsAreLimited) {
    Bath bath;
    for (const auto& piece : bath.Dirt().DirtPieces())
        piece->Init({}, "water", 1 << 20, 1 << 20); // never clean
    auto& soap = bath.Find<CustomSoap>("PinkSoap");
    bath.Down(Bath::MiddleOf(soap));
    // Rubs for the given time and keeps the highest number of active drops. The lower bound of 30
    // shows that drops really appeared, since a tool that makes none would pass the upper limit.
    const auto rub = [&](auto& tool, double seconds, size_t most) {
        size_t seen = 0;
        for (int i = 0; i < seconds * 60; ++i) {
            // The shower is moved 150 further to the right than the soap; the address tells which
            // of the two tools was passed.
            bath.MoveTo({std::sin(i * 0.07f) * 120 + (&tool == (void*)&soap ? 0 : 150),
                         140 + std::cos(i * 0.03f) * 160});
            seen = std::max(seen, tool.ActiveNbDrops());
        }
        EXPECT_LE(seen, most);
        EXPECT_GT(seen, 30u);
        EXPECT_LE(tool.NbDrops(), most + 60); // with those that play their end
    };
    rub(soap, 20, 120);
    bath.Up({0, 0});
    // The pieces ask for more than a million bubbles, so rubbing can't finish the step and the
    // shower needs this shortcut.
    bath.SoapAll();
    bath.RunFor(1);
    auto& shower = bath.Find<CustomActivityShower>("Shower");
    bath.Down(Bath::MiddleOf(shower));
    rub(shower, 60, 140);
    bath.RinseAll();
    shower.StopAllDrops();
    bath.RunFor(1);
    EXPECT_EQ(shower.NbDrops(), 0u);
    EXPECT_EQ(soap.NbDrops(), 0u);
    // Drops that have ended must be removed from the scene, not just hidden, or their animations
    // would still be counted here.
    EXPECT_TRUE(Scenes::FindAll<BaseAnimation>(true).size() < 10);
}

// Drops keep their distance from each other; still there is room for twice as many as a piece of dirt needs.
TEST_F(BathTest, DirtHasRoomForItsDrops) {
    constexpr int BUBBLES = 12, DROPS = 10;
    Bath bath;
    for (const char* name : {"BATH_TOBIK", "BATH_MIRRA"}) {
        const auto& activities = ActivityManager::Instance().AllActivities();
        const auto activity =
            std::ranges::find(activities, name, [](const auto& known) { return known->ActivityName; });
        // Leaves the bath that is open, in the first round the one from the constructor, so that
        // WaitForView can't mistake it for the new one.
        FlowManager::Instance().TriggerAction(GameConstants::GO_TO_PLAY_MENU_ACTION);
        bath.RunFor(3);
        ActivityManager::Instance().StartActivity(*activity);
        bath.WaitForView();
        // Works on one piece after another, with up to 600 moves each, until the given check says
        // that the piece is done.
        const auto rub = [&](GroomingActivityTool& tool, bool (GroomingActivityDirt::*isDone)() const) {
            bath.Down(Bath::MiddleOf(tool));
            Vector2 finger = Bath::MiddleOf(tool);
            for (const auto& piece : bath.Dirt().DirtPieces()) {
                for (int i = 0; i < 600 && !((*piece).*isDone)(); ++i) {
                    const Vector2 circle(std::cos(i * 0.15f) * 25, std::sin(i * 0.15f) * 25);
                    // Corrects the finger by the distance between the drops and the piece, then
                    // adds a circle of radius 25. With drops at x 30, a piece at 50 and the circle
                    // at 25, the finger moves by 45 and the drops land at 75. As the error is
                    // measured anew each time, the circle doesn't add up, and an offset that flips
                    // is corrected by the next move.
                    finger += Vector2(piece->Owner().Position() - tool.DropCenter()) + circle;
                    bath.MoveTo(finger);
                }
                EXPECT_TRUE(((*piece).*isDone)())
                    << name << " " << tool.Name() << " at " << piece->Owner().LocalPosition().x;
            }
            bath.Up(finger);
        };
        for (const auto& piece : bath.Dirt().DirtPieces()) piece->Init({}, "water", BUBBLES, DROPS);
        rub(bath.Find<CustomSoap>("PinkSoap"), &GroomingActivityDirt::IsSoaped);
        // Makes it the shower's turn even if an expectation above has failed, so both tools are
        // always tried.
        bath.SoapAll();
        bath.RunFor(1);
        rub(bath.Find<CustomActivityShower>("Shower"), &GroomingActivityDirt::IsShowered);
    }
}

// The duck stays flat and can't be touched for a while after the finger is lifted; it recovers
// between 1.3 and 1.7 seconds later, and picture and collider must change back together.
TEST_F(BathTest, SqueezedToyInflatesAgain) {
    Bath bath;
    auto& duck = bath.Find<BathAimelessInteractions>("Duck");
    const auto picture = [&] { return duck.FindComponent<PlumoSprite>()->CurrentSprite(); };
    const Vector2 position = Bath::MiddleOf(duck);
    bath.Down(position);
    bath.RunFor(0.2);
    EXPECT_EQ(picture(), "DuckSqueezed");
    bath.Up(position);
    bath.RunFor(1.3);
    EXPECT_EQ(picture(), "DuckSqueezed");
    EXPECT_FALSE(duck.FindComponent<Collider>()->IsEnabled());
    bath.RunFor(0.4);
    EXPECT_EQ(picture(), "Duck");
    EXPECT_TRUE(duck.FindComponent<Collider>()->IsEnabled());
}
