// The animals of the content pack on a track from -400 over 0 to 400, in a dream that covers the screen's left half and ends
// at x 100. Their notifications are logged, each with its tenth of a second.
#include "activities/bedtime/sheep/sheep_animal_sounds.h"
#include "activities/bedtime/sheep/tappable_animal.h"
#include "core/time/pause_manager.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/host/input.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "media/audio_manager.h"
#include "presentation/touch/touch_manager.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

#include <functional>

using namespace engine;
using namespace Plumo;

namespace {

// Sits on the dream and joins the notifications with spaces, so that a test can compare their
// number and order in one string.
class Recorder : public Observer {
public:
    static void Describe(Type<Recorder>& type) { type.Inherits<Observer>(); }
    void OnNotify(ISubject*, const Value& args) override {
        Text += (Text.empty() ? "" : " ") + args.ToText();
    }
    // Grows through the whole test; a test that watches several animals in turn clears it in
    // between.
    std::string Text;
};
REGISTER_TYPE(Recorder)

class AnimalsTest : public testing::Test {
protected:
    AnimalsTest() {
        SceneObject& camera = SceneObject::Create("Camera");
        camera.SetPosition({0, 0, -500});
        camera.AddComponent<Camera>();
        TouchManager::Instance();
        SceneObject& dream = SceneObject::Create("Dream");
        // Centre -200 and width 600 give x from -500 to 100, so an animal resting at 0 is inside
        // and one at 250 is outside.
        dream.AddComponent<BoxCollider2D>().SetBox({-200, 0}, {600, 768});
        m_Recorder = &dream.AddComponent<Recorder>();
    }

    // Every animal gets a track of its own. The recorder is registered before Begin, so that
    // ENTERING can't be missed, and the dream and the track are handed over before the animal sets
    // off.
    TappableAnimal& Spawn(const std::string& name) {
        const auto original = Template::LoadResource("Track");
        AnimalTrack* track = Instantiate<AnimalTrack>(*original);
        auto* animal = Instantiate<TappableAnimal>(*Template::LoadResource("Prefabs/Sheep/" + name));
        animal->RegisterObserver(m_Recorder.Get());
        animal->Initialize(m_Recorder->FindComponent<Collider2D>(), track);
        animal->Begin();
        return *animal;
    }
    // Fails when the condition doesn't hold within 20 s.
    void RunUntil(const std::function<bool()>& condition) {
        // 1200 frames are 20 s at 60 a second. The condition is checked before each frame, so one
        // that already holds costs no time.
        for (int i = 0; i < 1200 && !condition(); ++i) m_Runtime.Frame();
        EXPECT_TRUE(condition()) << m_Recorder->Text;
    }
    // World positions have their origin in the middle of the screen, touches in a corner: {-100,
    // 150} becomes {412, 534}. The frame afterwards lets the game handle this touch before the
    // next one.
    void Touch(Input::eTouch touch, Vector2 position) {
        Input::Touch(1, touch, position + Vector2(512, 384));
        m_Runtime.Frame();
    }
    void Tap(const TappableAnimal& animal) {
        // The position is read once, for both touches. The animal may move in the frame between
        // them, but the finger doesn't.
        const Vector2 position(animal.FindComponent<Collider>()->WorldBounds().Center());
        Touch(Input::eTouch::DOWN, position);
        Touch(Input::eTouch::UP, position);
    }
    static float X(const TappableAnimal& animal) { return animal.Owner().Position().x; }

    // Must stay above m_Runtime, which is given this folder when it is constructed. Both exist
    // before the constructor's body creates its objects.
    TemporaryContent m_Files{
        {"resources/Track.json", R"({ "name": "Track", "components": [{ "type": "AnimalTrack",
        "m_Start": "./Start", "m_Middle": "./Middle", "m_End": "./End" }], "children": [
        { "name": "Start", "position": [-400, 0] }, { "name": "Middle" }, { "name": "End", "position": [400, 0] }] })"}};
    // The fixed seed keeps random choices, such as the length of a rest, the same in every run.
    Runtime m_Runtime{{.Content = {m_Files.Folder(), "content", "build/content"}, .Seed = 3}};
    Ref<Recorder> m_Recorder;
};

} // namespace

TEST_F(AnimalsTest, CrossTheDreamAndRestInTheMiddle) {
    for (const auto& [name, expected] : {std::pair{"Sheep", "ENTERING IDLE LEAVING"},
                                         {"Bird", "ENTERING IDLE LEAVING"},
                                         {"Rabbit", "ENTERING LEAVING"}}) {
        m_Recorder->Text.clear();
        const TappableAnimal& animal = Spawn(name);
        double rested = 0;
        // Ends in the frame that completes the text. As x has to be 400 right then, LEAVING marks
        // the arrival at the end of the track, not the departure from its middle.
        for (int i = 0; i < 1200 && m_Recorder->Text != expected; ++i) {
            m_Runtime.Frame();
            if (animal.State() == TappableAnimal::eState::IDLE) rested += Clock::Delta();
        }
        EXPECT_EQ(m_Recorder->Text, expected) << name;
        EXPECT_FLOAT_EQ(X(animal), 400) << name;
        // A rabbit that nobody taps runs through without a rest, so there is no time to check.
        if (std::string(name) == "Rabbit") continue;
        // The rest is summed up in whole frames; 0.05 s allows for three of them at either end.
        EXPECT_GE(rested, TappableAnimal::ANIMAL_IDLE_MIN_TIME - 0.05) << name;
        EXPECT_LE(rested, TappableAnimal::ANIMAL_IDLE_MAX_TIME + 0.05) << name;
    }
}

// Also one that is just getting up to walk.
TEST_F(AnimalsTest, ACountedSheepStaysWhereItWasTapped) {
    const TappableAnimal& walking = Spawn("Sheep");
    RunUntil([&] { return X(walking) > -200; });
    Tap(walking);
    // This one is tapped at once, before its first step, so it has to stay at exactly -400.
    const TappableAnimal& gettingUp = Spawn("Sheep");
    Tap(gettingUp);
    EXPECT_EQ(m_Recorder->Text, "ENTERING TAPPED ENTERING TAPPED");
    const float x = X(walking);
    m_Runtime.RunFor(10);
    EXPECT_EQ(X(walking), x);
    EXPECT_EQ(X(gettingUp), -400);
    Tap(walking);
    EXPECT_EQ(m_Recorder->Text, "ENTERING TAPPED ENTERING TAPPED") << "it was counted twice";
}

TEST_F(AnimalsTest, ATapOutsideTheDreamDoesNotCount) {
    const TappableAnimal& sheep = Spawn("Sheep");
    // Well past the dream's edge at 100, but still on the way to 400. The tap must leave no TAPPED
    // in the text and must not stop the sheep.
    RunUntil([&] { return X(sheep) > 250; });
    Tap(sheep);
    RunUntil([&] { return X(sheep) == 400; });
    EXPECT_EQ(m_Recorder->Text, "ENTERING IDLE LEAVING");
}

TEST_F(AnimalsTest, AFlyingBirdIsCarriedAndFliesOn) {
    const TappableAnimal& bird = Spawn("Bird");
    RunUntil([&] { return X(bird) > -300; });
    const Vector2 position(bird.Owner().Position());
    // Tap would lift the finger one frame later; here it stays down for the drag.
    Touch(Input::eTouch::DOWN, position);
    Touch(Input::eTouch::MOVE, {-100, 150});
    m_Runtime.RunFor(6);
    // The bird is exactly at the finger, without an offset from where it was seized, and still
    // there after six seconds. Its depth changes to DRAG_DEPTH meanwhile.
    EXPECT_EQ(bird.Owner().Position(), Vector3(-100, 150, BirdTappableAnimal::DRAG_DEPTH));
    Touch(Input::eTouch::UP, {-100, 150});
    RunUntil([&] { return X(bird) == 400; });
    // There is no IDLE: after being carried, the bird flies to the end without resting in the
    // middle.
    EXPECT_EQ(m_Recorder->Text, "ENTERING TAPPED LEAVING");
}

TEST_F(AnimalsTest, ARestingBirdFliesOffWhenItIsTouched) {
    const TappableAnimal& bird = Spawn("Bird");
    RunUntil([&] { return bird.State() == TappableAnimal::eState::IDLE; });
    // A resting bird is in the middle of the track, at 0. The finger then moves left while the
    // bird must go right, so the sign of x tells whether it was dragged.
    Touch(Input::eTouch::DOWN, {0, 0});
    Touch(Input::eTouch::MOVE, {-300, 200});
    EXPECT_GT(X(bird), 0) << "it followed the finger";
    EXPECT_EQ(m_Recorder->Text, "ENTERING IDLE TAPPED");
}

TEST_F(AnimalsTest, ARabbitStopsToLookEachTimeItIsTappedOnItsWay) {
    const TappableAnimal& rabbit = Spawn("Rabbit");
    RunUntil([&] { return X(rabbit) > -300; });
    Tap(rabbit);
    // Read after the tap, so the rabbit must have stopped by then; a step taken later would show
    // in the comparison.
    const float x = X(rabbit);
    m_Runtime.RunFor(1);
    EXPECT_EQ(X(rabbit), x);
    Tap(rabbit); // it goes on looking
    RunUntil([&] { return X(rabbit) == 400; });
    // IDLE is the look after the first tap. The second tap is logged too, but doesn't begin
    // another IDLE.
    EXPECT_EQ(m_Recorder->Text, "ENTERING TAPPED IDLE TAPPED LEAVING");
}

TEST_F(AnimalsTest, StandStillWhileTheGameIsPaused) {
    const TappableAnimal& sheep = Spawn("Sheep"); // about to get up
    // No frame has passed since Begin, so the pause has to hold back the getting up as well as the
    // walk.
    PauseManager::Instance().Pause();
    m_Runtime.RunFor(5);
    EXPECT_EQ(X(sheep), -400);
    PauseManager::Instance().Resume();
    RunUntil([&] { return X(sheep) == 400; });
}

TEST_F(AnimalsTest, MayHaveASpecialSound) {
    m_Files.Write("resources/Parrot.json", R"({ "name": "Parrot", "components": [
        { "type": "SheepAnimalSounds", "m_Complex": "BirdWings" }] })");
    auto* sounds = Instantiate<SheepAnimalSounds>(*Template::LoadResource("Parrot"));
    LogCapture log(eLogLevel::ERROR);
    sounds->PlayComplex();
    EXPECT_TRUE(AudioManager::Instance().IsSFXPlaying("BirdWings"));
    EXPECT_EQ(log.Take(), "");
    // Just m_Complex was set above. A sound without a name must be reported in the log, not passed
    // over in silence.
    sounds->PlayMoving();
    EXPECT_NE(log.Take().find("m_Moving was not set"), std::string::npos);
}
