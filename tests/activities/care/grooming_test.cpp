// The grooming components on small scenes.
#include "activities/care/grooming/anchors_finder.h"
#include "activities/care/grooming/custom_tools.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "notification_recorder.h"
#include "presentation/fingers.h"
#include "presentation/touch/touch_manager.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

using namespace engine;
using namespace Plumo;

namespace {

// A fragment without braces or a leading comma, so that it can be joined to a name to form a
// complete object.
constexpr const char* PIECE =
    R"("components": [{ "type": "PlumoSprite", "m_AtlasData": "Atlases/Bath", "m_CurrentSprite": "Mud1" }])";

// Both arguments are pasted in as they are. The settings follow the type inside the same
// component, so they have to be empty or begin with a comma, as in ,
// "m_SoapAutoCompletePercentage": 0.5; the children are objects separated by commas, without the
// outer brackets.
std::string SceneOf(const std::string& settings, const std::string& children) {
    return R"({ "objects": [{ "name": "Washing", "components": [{ "type": "GroomingActivityController", "m_DirtController": "child" }] },
               { "name": "Child", "id": "child", "components": [{ "type": "GroomingActivityDirtController" )" +
           settings + "}], \"children\": [" + children + "] }] }";
}

// Loads a small scene with one controller and its dirt. The order of the members matters: the
// files have to exist before the engine that reads them, and the listener has to outlive the
// controller that notifies it.
struct Washing {
    Washing(const std::string& settings, const std::string& children)
        : Files({{"scenes/Washing.json", SceneOf(settings, children)}})
        , Engine({.Content = {Files.Folder(), "content", "build/content"}}) {
        Scenes::Load("Washing");
        Engine.Frame();
        Dirt = Scenes::FindFirst<GroomingActivityDirtController>();
        Scenes::FindFirst<GroomingActivityController>()->RegisterObserver(&Listener);
    }
    NotificationRecorder Listener;
    TemporaryContent Files;
    Runtime Engine;
    // Belongs to the scene, so it is valid only as long as the engine and the scene are.
    GroomingActivityDirtController* Dirt;
};

// The comma goes before each piece except the first, because JSON allows none at the end.
std::string Pieces(int count) {
    std::string pieces;
    for (int i = 0; i < count; ++i)
        pieces += std::string(i ? "," : "") + R"({ "name": "dirt", )" + PIECE + "}";
    return pieces;
}

} // namespace

TEST(Grooming, EnoughPiecesFinishTheOthers) {
    struct Case {
        const char* Settings;
        size_t Soaped;
        bool IsDone;
    };
    // With four pieces, the default needs all four, so three aren't enough. A setting of 0.5 needs
    // two of the four: one leaves the step open, the second completes it for the others as well.
    for (const Case& test :
         {Case{"", 3, false}, Case{"", 4, true}, Case{R"(, "m_SoapAutoCompletePercentage": 0.5)", 1, false},
          Case{R"(, "m_SoapAutoCompletePercentage": 0.5)", 2, true}}) {
        SCOPED_TRACE(test.Settings + std::to_string(test.Soaped));
        Washing washing(test.Settings, Pieces(4));
        ASSERT_EQ(washing.Dirt->DirtPieces().size(), 4u);
        for (size_t i = 0; i < test.Soaped; ++i) washing.Dirt->DirtPieces()[i]->Soap();
        EXPECT_EQ(washing.Listener.Received, test.IsDone ? "SOAPED " : "");
    }
}

TEST(Grooming, SequenceCanRestart) {
    Washing washing("", Pieces(2));
    // Tries to dry before the other steps and then does all three in order, so a Dry that was
    // accepted too early would change the order of the notifications.
    const auto wash = [&] {
        for (const auto& piece : washing.Dirt->DirtPieces()) piece->Dry(); // too early: refused
        for (const auto& piece : washing.Dirt->DirtPieces()) piece->Soap();
        for (const auto& piece : washing.Dirt->DirtPieces()) piece->Shower();
        for (const auto& piece : washing.Dirt->DirtPieces()) piece->Dry();
    };
    wash();
    // The sequence is finished after the first wash, so the second must stay silent until it is
    // reset.
    wash();
    EXPECT_EQ(washing.Listener.Received, "SOAPED RINSED CLEAN ");
    Scenes::FindFirst<GroomingActivityController>()->ResetGroomingSequence();
    // The reset has to clear the pieces too, not only the controller, or the next wash would have
    // nothing left to do.
    EXPECT_FALSE(washing.Dirt->IsAllDirtSoaped());
    wash();
    EXPECT_EQ(washing.Listener.Received, "SOAPED RINSED CLEAN SOAPED RINSED CLEAN ");
}

// Any name that contains the word, on active and inactive objects, but only on those with a renderer.
TEST(Grooming, DirtIsFoundByName) {
    const std::string sprite = std::string(", ").append(PIECE);
    Washing washing("", R"({ "name": "Big dirty hand")" + sprite +
                            R"(, "active": false, "children": [{ "name": "dirt 2")" + sprite +
                            R"(}] }, { "name": "Dirt")" + sprite +
                            R"(}, { "name": "dirt without a picture" })");
    // Two of the four objects count, the parent before its child. "Dirt" is left out because
    // capital letters matter, and the last one because it has no renderer.
    ASSERT_EQ(washing.Dirt->DirtPieces().size(), 2u);
    EXPECT_EQ(washing.Dirt->DirtPieces()[0]->Name(), "Big dirty hand");
    EXPECT_EQ(washing.Dirt->DirtPieces()[1]->Name(), "dirt 2");
}

TEST(Grooming, AnchorsAreFoundByExactName) {
    Runtime engine;
    LogCapture log;
    SceneObject& body = SceneObject::Create("Body");
    // All of them are inactive, so the search has to include such objects. HandLeft must not be
    // taken for a Hand.
    for (const char* name : {"Hand", "Foot", "Hand", "HandLeft"})
        SceneObject::Create(name, &body).SetActive(false);
    auto& finder = body.AddComponent<AnchorsFinder>();
    finder.AddAnchor("FEET", {"Foot"});
    finder.AddAnchor("HANDS", {"Hand"});
    ASSERT_TRUE(finder.GetAnchor("HANDS"));
    EXPECT_EQ(finder.GetAnchor("HANDS")->size(), 2u);
    const auto all = finder.GetAllAnchors(); // hands come first below the body
    ASSERT_EQ(all.size(), 3u);
    EXPECT_EQ(all[0]->Name() + all[1]->Name() + all[2]->Name(), "HandHandFoot");
    // Empties the log, so that the comparison below sees only the warning for the unknown name.
    log.Take();
    EXPECT_FALSE(finder.GetAnchor("EARS"));
    EXPECT_EQ(log.Take(), "warning: Could not find anchor named: EARS in the hierarchy\n");
}

// The game's own tools accept a finger while another holds the tablet; a plain tool accepts only a single finger.
TEST(Grooming, CustomToolsAcceptSeveralTouches) {
    Runtime engine;
    SceneObject::Create("Camera").AddComponent<Camera>();
    TouchManager::Instance();
    struct Tool {
        const char* Type;
        bool IsTaken;
    };
    for (const Tool& test :
         {Tool{"GroomingActivityShampoo", false}, Tool{"GroomingActivityShower", false},
          Tool{"GroomingActivityHairdryer", false}, Tool{"CustomSoap", true}, Tool{"CustomTowel", true},
          Tool{"CustomActivityShower", true}, Tool{"Tap", true}}) {
        SCOPED_TRACE(test.Type);
        SceneObject& object = SceneObject::Create(test.Type);
        object.AddComponent<BoxCollider>().SetSize({100, 100, 10});
        object.AddComponent(*TypeInfo::Find(test.Type));
        // Finger b rests far outside the collider and touches nothing; it only makes a the second
        // finger on the screen.
        PlayFingers(engine, "b+400,300 a+0,0");
        EXPECT_EQ(TouchManager::Instance().ActiveTouchHandlers().size(), test.IsTaken ? 1u : 0u);
        PlayFingers(engine, "a- b-");
        // All the tools are created at the same place, so one left behind could take the touch
        // that is meant for the next.
        DestroyNow(&object);
    }
}

// Small children rub with the flat hand: whichever finger is lifted, the tool stays with those that are still on it. It follows
// the finger that moves away, not one that rests beside it.
TEST(Grooming, ToolsAreHeldUntilTheLastFingerIsLifted) {
    for (const char* type : {"CustomSoap", "CustomTowel", "CustomActivityShower"}) {
        Runtime engine;
        SceneObject& camera = SceneObject::Create("Camera");
        camera.SetPosition({0, 0, -500});
        camera.AddComponent<Camera>();
        TouchManager::Instance();
        SceneObject& object = SceneObject::Create(type);
        object.AddComponent<BoxCollider>().SetSize({100, 100, 10});
        object.AddComponent(*TypeInfo::Find(type));
        const auto& tool = *object.FindComponent<GroomingActivityTool>();
        const struct {
            const char* Fingers;
            bool IsHeld;
            float X; // where it is then
        } steps[] = {{"a+0,0 b+9,0 b-", true, 0},       {"a>100,0", true, 100},
                     {"b+140,0 b>141,0 a-", true, 100}, {"b>200,0", true, 200},
                     {"a+209,0 b>300,0", true, 300},    {"a- b-", false, 300}};
        for (const auto& step : steps) {
            PlayFingers(engine, step.Fingers);
            EXPECT_EQ(tool.IsTouched(), step.IsHeld) << type << ": " << step.Fingers;
            // The tolerance of 30 leaves room for the way a tool lies in the hand, but it is less
            // than the 40 by which the tool would jump if it went to the finger resting at 140.
            EXPECT_NEAR(object.Position().x, step.X, 30) << type << ": " << step.Fingers;
        }
    }
}

// One bubble is moved by curves, the other is drawn frame by frame.
TEST(Grooming, FoamAndWindBurstTheSoapBubbles) {
    for (const char* kind : {"GroomingActivityShowerFoam", "GroomingActivityHairdryerWind"}) {
        SCOPED_TRACE(kind);
        // Both bubbles and the water lie at the same place, but the water is inactive at first, so
        // the bubbles can run undisturbed. They have a cycle and an end, but no intro clip.
        const TemporaryContent files{{"scenes/Tub.json", std::string(R"({ "objects": [
          { "name": "Curve", "components": [
            { "type": "BoxCollider", "m_Size": [50, 50, 50] },
            { "type": "ClipPlayer", "m_IsAutomatic": false, "m_Clips": [
              { "name": "cycle", "length": 1, "wrap": "LOOP" }, { "name": "end", "length": 0.5 }] },
            { "type": "GroomingActivityShampooBubbleCurve" }] },
          { "name": "Frames", "frames": [
            { "m_ClipName": "cycle", "m_FPS": 10, "m_ClipFrames": "Bath/Mud1-2" },
            { "m_ClipName": "end", "m_FPS": 4, "m_WrapMode": "ONCE", "m_ClipFrames": "Bath/Mud2-1" }], "components": [
            { "type": "BoxCollider", "m_Size": [50, 50, 50] },
            { "type": "GroomingActivityShampooBubbleSprite" }] },
          { "name": "Water", "active": false, "components": [
            { "type": "BoxCollider", "m_Size": [50, 50, 50], "m_IsTrigger": true }, { "type": ")") +
                                                             kind + R"(" }] }] })"}};
        Runtime runtime({.Content = {files.Folder(), "content", "build/content"}});
        Scene& tub = Scenes::Load("Tub");
        NotificationRecorder listener;
        for (auto* bubble : Scenes::FindAll<CycleAnimation>()) {
            bubble->RegisterObserver(&listener);
            bubble->Play();
        }
        runtime.RunFor(3);
        // Each bubble reports its intro although it has no clip for it. The cycle of one second
        // has repeated by now, but a repetition alone must not be reported as completed.
        EXPECT_EQ(listener.Received, "INTRO_COMPLETED INTRO_COMPLETED ");
        listener.Received.clear();
        // The third root is the water, by its order in the scene; switching it on brings its
        // trigger into contact with both bubbles.
        tub.Roots()[2]->SetActive(true);
        runtime.RunFor(1);
        // Each bubble has to leave its cycle before it plays its end. The end clip of the curve
        // lasts half a second, so one second is enough for it to finish.
        EXPECT_EQ(listener.Received, "CYCLE_COMPLETED CYCLE_COMPLETED END_COMPLETED END_COMPLETED ");
        // A bubble that has burst must switch its object off.
        for (const size_t bubble : {0, 1}) EXPECT_FALSE(tub.Roots()[bubble]->IsActive());
    }
}
