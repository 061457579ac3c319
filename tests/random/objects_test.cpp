// Objects, their components and moves: each callback comes when it is due, and only then, whatever the other callbacks created,
// switched off or destroyed.
#include "random/model.h"

#include "engine/animation/tween.h"
#include "engine/objects/clock.h"
#include "engine/objects/scenes.h"

#include <deque>

using namespace engine;

namespace {

// Plays random steps on a tree of objects whose Part components hold flags for the callbacks they
// have had. A callback goes from a Part to Happens, which expects that it was due and then lets
// Called play a waiting step, so objects are also changed from inside callbacks. Parts reach the
// model through s_Model, while moves report through their own handlers. Finish compares the last
// frame that a part got with whether it is on.
class Objects final : public Model {
public:
    explicit Objects(unsigned seed)
        : Model(seed) {
        s_Model = this;
        m_Runtime.emplace();
        Create(&Create(nullptr).Owner());
        Step("create an object", [] { Create(nullptr); });
        StepOnAny("create a child", [](Part& part) { Create(&part.Owner()); });
        StepOnAny("switch an object off or on",
                  [](Part& part) { part.Owner().SetActive(!part.Owner().IsActiveSelf()); });
        StepOnAny("switch a component off or on", [](Part& part) { part.SetEnabled(!part.IsEnabled()); });
        // The picked parent may lie below the object itself. Such a pick is skipped, as it would
        // close a circle.
        StepOnAny("give an object another parent", [this](Part& part) {
            auto parents = Scenes::FindAll<Part>(true);
            SceneObject& parent = Pick(parents)->Owner();
            if (!parent.IsDescendantOf(part.Owner())) part.Owner().SetParent(&parent);
        });
        StepOnAny("destroy an object",
                  [this](Part& part) { (Roll(2) ? Destroy : DestroyNow)(&part.Owner()); });
        StepOnAny("destroy a component", [this](Part& part) { (Roll(2) ? Destroy : DestroyNow)(&part); });
        // A round takes 0, 0.05 or 0.1 seconds and a move has one or two, so the longest needs 0.2
        // seconds, the time that Finish runs.
        StepOnAny("move an object", [this](Part& part) {
            Move& move = m_Moves.emplace_back();
            move.Target = &part.Owner();
            move.Handle = Tweens::Move(part.Owner(), {1, 0, 0}, 0.05f * float(Roll(3))).Loops(1 + Roll(2));
            move.Handle.OnStep({&move, [&] { Happens("a move", !move.IsOver && move.Target); }});
            // IsOver is exchanged before the target is looked at, so a second end fails, and so
            // does a step after the end.
            move.Handle.OnComplete(
                {&move, [&] { Happens("a move's end", !std::exchange(move.IsOver, true) && move.Target); }});
        });
        Step("stop a move", [this] {
            if (m_Moves.empty()) return;
            Move& move = Pick(m_Moves);
            move.Handle.Kill();
            move.IsOver = true;
        });
    }

private:
    struct Part final : Component { // knows which callbacks are due
        void OnCreate() override { s_Model->Happens("OnCreate", !std::exchange(IsCreated, true)); }
        void OnEnable() override { s_Model->Happens("OnEnable", IsCreated && !std::exchange(IsOn, true)); }
        // HasStarted is never cleared: a part that is switched off and on again must not get a
        // second OnStart.
        void OnStart() override { s_Model->Happens("OnStart", IsOn && !std::exchange(HasStarted, true)); }
        void OnFrame() override {
            LastFrame = Clock::Frame();
            s_Model->Happens("OnFrame", IsOn && HasStarted);
        }
        void OnDisable() override { s_Model->Happens("OnDisable", std::exchange(IsOn, false)); }
        // Due once, and only after OnDisable has cleared IsOn, if the part was on.
        void OnDestroy() override {
            s_Model->Happens("OnDestroy", IsAlive() && !IsOn && std::exchange(IsCreated, false));
        }
        bool IsCreated = false, IsOn = false, HasStarted = false;
        uint64_t LastFrame = 0;
    };
    struct Move : Object {
        Ref<SceneObject> Target;
        Tween Handle;
        bool IsOver = false;
    };

    static Part& Create(SceneObject* parent) {
        return SceneObject::Create("object", parent).AddComponent<Part>();
    }
    void StepOnAny(std::string name, std::function<void(Part&)> play) {
        Step(std::move(name), [this, play] {
            auto parts = Scenes::FindAll<Part>(true);
            if (!parts.empty()) play(*Pick(parts));
        });
    }
    // The flags are exchanged while the caller works out isDue, so a step that Called plays here,
    // and the callbacks nested in it, meet the new state.
    void Happens(const std::string& callback, bool isDue) {
        Expect(isDue, callback + " comes when it is due");
        Called(callback);
    }
    void Finish() override {
        m_Runtime->RunFor(0.2);
        for (const Move& move : m_Moves) Expect(move.IsOver || !move.Target, "moves end");
        for (const Part* part : Scenes::FindAll<Part>(true))
            Expect(part->IsActiveAndEnabled() == (part->LastFrame == Clock::Frame()),
                   "components get a frame while they are on");
    }

    inline static Objects* s_Model;
    // A deque, because emplace_back leaves its elements where they are, and the handlers of the
    // moves hold references to them.
    std::deque<Move> m_Moves;
};

} // namespace

TEST(Random, Objects) { PlaySequences<Objects>(300, 40); }
