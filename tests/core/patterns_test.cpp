// Services, singletons, observers, delayed calls, timers and the pause.
#include "core/patterns/editor_only.h"
#include "core/patterns/method_invoker.h"
#include "core/start/core_services.h"
#include "core/texts/dorizuv.h"
#include "core/time/delay_call.h"
#include "core/time/pause_manager.h"
#include "core/time/stoppable_coroutine.h"
#include "core/time/timer.h"
#include "core/time/update_runner.h"
#include "engine/objects/clock.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"
#include "temporary_content.h"

#include <gtest/gtest.h>

using namespace Plumo;
using namespace engine;

namespace {

// Checks behaviour through a trace: callbacks append short marks with Note, and TakeTrace returns
// and empties them, so a comparison covers just the marks since the last one, in the order they
// were made. The Patterns fixture drops old marks and holds the Runtime whose frames advance
// delayed calls and routines. Since the trace is one shared string, a mark left untaken would show
// up in the next comparison.
std::string s_Trace;
void Note(const std::string& what) { s_Trace += what; }
std::string TakeTrace() { return std::exchange(s_Trace, {}); }

struct ILamp {
    virtual ~ILamp() = default;
};
struct Lamp : Object, ILamp {};
// Not an ILamp, so it serves as the wrong kind of service and pausable, and elsewhere as a plain
// owner of callbacks.
struct Chair : Object {};

class NightManager : public SingletonComponent<NightManager> {
public:
    void Initialize() override {
        SingletonComponent::Initialize();
        Note("+");
    }
    void Clear() override {
        SingletonComponent::Clear();
        Note("-");
    }
};
REGISTER_TYPE(NightManager)

struct Counter : Singleton<Counter> {
    // Instance has to be set before this runs, or the call could not return the object being
    // initialised.
    void Initialize() override { EXPECT_EQ(&Instance(), this) << "available during its initialisation"; }
};

class Listener : public SubjectObserver {
public:
    // The mark comes before the action, because m_Do may unregister this observer or destroy the
    // subject.
    void OnNotify(ISubject* subject, const Value& args) override {
        Note(Name());
        if (m_Do) m_Do(*this, subject);
    }
    std::function<void(Listener&, ISubject*)> m_Do;
};
REGISTER_TYPE(Listener)

class Patterns : public testing::Test {
protected:
    void SetUp() override { TakeTrace(); }
    Listener& Make(const char* name) { return SceneObject::Create(name).AddComponent<Listener>(); }
    Runtime m_Runtime;
};

} // namespace

TEST_F(Patterns, ServicesAreFoundByTheirInterfaceOnly) {
    EXPECT_EQ(CoreServices::Get<ILamp>(), nullptr);
    auto lamp = std::make_shared<Lamp>();
    Chair chair;
    CoreServices::Set<ILamp>(lamp.get());
    // Compiles because a Chair is an Object; the type is checked at run time, and the lamp stays
    // registered.
    CoreServices::Set<ILamp>(&chair);
    EXPECT_EQ(CoreServices::Get<ILamp>(), lamp.get()) << "an object of another type is ignored";
    EXPECT_EQ(CoreServices::Get<Lamp>(), nullptr);
    // A raw pointer gives no ownership, so the service goes with its last owner.
    lamp.reset();
    EXPECT_EQ(CoreServices::Get<ILamp>(), nullptr) << "destroyed";
    CoreServices::Set<ILamp>(std::make_shared<Lamp>());
    EXPECT_NE(CoreServices::Get<ILamp>(), nullptr) << "a shared_ptr is kept alive";
    CoreServices::Set<ILamp>(nullptr);
    EXPECT_EQ(CoreServices::Get<ILamp>(), nullptr);
}

TEST_F(Patterns, AComponentSingletonIsFoundCreatedOrReplaced) {
    SceneObject::Create("NightManager").SetActive(false);
    EXPECT_TRUE(NightManager::IsInstanceNull());
    NightManager& made = NightManager::Instance();
    EXPECT_EQ(made.Name(), "NightManager");
    EXPECT_TRUE(made.Owner().IsActive()) << "an inactive object isn't found";
    EXPECT_EQ(made.Owner().GetScene(), Scenes::All().front()) << "in the scene for persistent objects";

    // A component added by hand takes over from the one Instance made.
    NightManager& later = SceneObject::Create("by hand").AddComponent<NightManager>();
    EXPECT_EQ(&NightManager::Instance(), &later);
    // Clearing the replaced instance must leave the newer one in place.
    DestroyNow(&made.Owner());
    EXPECT_EQ(&NightManager::Instance(), &later);
    DestroyNow(&later.Owner());
    EXPECT_TRUE(NightManager::IsInstanceNull());

    // An active object with the right name is used as it stands and gets the component.
    SceneObject& prepared = SceneObject::Create("NightManager");
    EXPECT_EQ(&NightManager::Instance().Owner(), &prepared);
    EXPECT_EQ(TakeTrace(), "++--+");
}

TEST_F(Patterns, APlainSingletonIsCreatedOnceUntilCleared) {
    Counter* first = &Counter::Instance();
    EXPECT_EQ(&Counter::Instance(), first);
    first->Clear();
    EXPECT_TRUE(Counter::IsInstanceNull());
    EXPECT_NE(&Counter::Instance(), first);
}

TEST_F(Patterns, ObserversAreNotifiedInOrderWhileTheListChanges) {
    Listener &subject = Make("s"), &a = Make("a"), &b = Make("b"), &c = Make("c"), &d = Make("d");
    // a is given twice but joins the list once.
    for (Listener* observer : {&a, &b, &c, &a}) subject.RegisterObserver(observer);
    subject.NotifyObservers("HELLO");
    EXPECT_EQ(TakeTrace(), "abc");

    // Removing b shifts c into the place just visited, so the pass steps over it.
    b.m_Do = [](Listener& self, ISubject* from) { from->UnregisterObserver(&self); };
    subject.NotifyObservers();
    EXPECT_EQ(TakeTrace(), "ab") << "the one after an observer that unregisters itself is skipped";
    // The list is a, c here; d is appended during the pass and still reached.
    a.m_Do = [&](Listener&, ISubject* from) { from->RegisterObserver(&d); };
    subject.NotifyObservers();
    EXPECT_EQ(TakeTrace(), "acd");

    DestroyNow(&c.Owner());
    d.m_Do = [](Listener&, ISubject* from) { DestroyNow(&dynamic_cast<Component*>(from)->Owner()); };
    // The list is now a, the dead c, d, b. d destroys the subject, so b gets no call, and a's
    // repeated registration of d adds nothing.
    subject.RegisterObserver(&b);
    subject.NotifyObservers();
    EXPECT_EQ(TakeTrace(), "ad") << "destroyed observers are skipped; a destroyed subject stops notifying";
}

TEST(Observers, RegisterWithTheSubjectsListedInContent) {
    // The repeated id must not lead to two notifications, and the null entry must not stop the
    // loading.
    TemporaryContent files{{"scenes/Room.json", R"({ "objects": [
        { "name": "a", "components": [{ "type": "Listener", "m_SubjectsList": ["bell", null, "bell"] }] },
        { "name": "bell", "id": "bell", "components": [{ "type": "Subject" }] }] })"}};
    Runtime runtime{{.Content = {files.Folder()}}};
    Scene& scene = Scenes::Load("Room");
    runtime.Frame();
    TakeTrace();
    scene.Roots()[1]->FindComponent<Subject>()->NotifyObservers();
    EXPECT_EQ(TakeTrace(), "a");
}

TEST_F(Patterns, OneFrameCallsRunInTheNextFrame) {
    auto owner = std::make_shared<Chair>();
    DelayCall::ByOneFrame({owner.get(), [] {
                               Note("a");
                               // Scheduled during the pass, so it waits for the following frame
                               // instead of joining the current one.
                               DelayCall::ByOneFrame(+[] { Note("c"); });
                           }});
    DelayCall::ByOneFrame(+[] { Note("b"); });
    m_Runtime.Frame();
    EXPECT_EQ(TakeTrace(), "") << "called in the frame after the runner's next update";
    m_Runtime.Frame();
    EXPECT_EQ(TakeTrace(), "ab");
    m_Runtime.Frame();
    EXPECT_EQ(TakeTrace(), "c");

    LogCapture log;
    DelayCall::ByOneFrame({owner.get(), [] { Note("dead"); }});
    DelayCall::ByOneFrame(+[] { Note("d"); });
    DelayCall::ByOneFrame(+[] { throw InvalidOperation("no"); });
    // The exception of the call before it ends the pass, so this one is not run.
    DelayCall::ByOneFrame(+[] { Note("dropped"); });
    owner.reset();
    m_Runtime.Frames(2);
    EXPECT_EQ(TakeTrace(), "d");
    const std::string lines = log.Take();
    EXPECT_NE(lines.find("Chair: the object of its delayed call has been destroyed"), std::string::npos)
        << lines;
    EXPECT_NE(lines.find("exception: no"), std::string::npos) << lines;
}

TEST_F(Patterns, TimedCallsFollowGameTimeAndReuseSlots) {
    const int first = DelayCall::BySeconds(0.1f, +[] { Note("a"); }, "TAG");
    const int second = DelayCall::BySeconds(0.1f, +[] { Note("b"); }, "TAG");
    DelayCall::BySeconds(0.1f, +[] { Note("c"); }, "OTHER");
    EXPECT_TRUE(DelayCall::CancelWithID(first));
    EXPECT_FALSE(DelayCall::CancelWithID(first));
    // Takes the slot freed by the cancelled first call, which is why e comes before b although it
    // was scheduled later.
    DelayCall::BySeconds(
        0.1f, +[] {
            Note("e");
            DelayCall::BySeconds(0, +[] { Note("!"); });
        });
    for (int i = 0; i < 2; ++i) DelayCall::BySeconds(0.1f, +[] { Note("never"); }, "LEAVING");
    EXPECT_TRUE(DelayCall::CancelWithTag("LEAVING"));
    // An empty tag matches nothing, not even the untagged call that notes e.
    for (const char* tag : {"LEAVING", "", "NOBODY"}) EXPECT_FALSE(DelayCall::CancelWithTag(tag)) << tag;
    // At scale 0 game time stands still, so 20 frames bring no call closer.
    Clock::SetScale(0);
    m_Runtime.Frames(20);
    EXPECT_EQ(TakeTrace(), "");
    Clock::SetScale(1);
    m_Runtime.Frames(7);
    EXPECT_EQ(TakeTrace(), "ebc!") << "the fourth call reuses the first one's slot";
    EXPECT_FALSE(DelayCall::CancelWithID(second));

    // A throwing timed call is logged and the next one still runs, unlike with one-frame calls.
    const int third = DelayCall::BySeconds(0, +[] { throw NullReference(); }, "TAG");
    DelayCall::BySeconds(0, +[] { Note("f"); }, "TAG");
    LogCapture log;
    m_Runtime.Frame();
    EXPECT_EQ(TakeTrace(), "f");
    EXPECT_NE(log.Take().find("Unable to invoke delayed call"), std::string::npos);
    int id = third + 1;
    // f took id third + 1, so 65535 further ids come round to it again. Were 0 part of the cycle,
    // the last would be third.
    for (int i = 0; i < 65535; ++i) DelayCall::CancelWithID(id = DelayCall::BySeconds(1, +[] {}));
    EXPECT_EQ(id, third + 1) << "65535 ids, never 0";
}

TEST_F(Patterns, ATimerRunsOnceAndMayBeRestartedInItsCallback) {
    struct ByHand : Timer {
        using Timer::Timer;
        // Each update takes 0.4 of the 1 second: two leave 0.2, and the third ends the timer 0.2
        // over, noting d and no u.
        float DeltaTime() const override { return 0.4f; }
    } timer(1);
    timer.m_OnUpdate.Add(+[] { Note("u"); });
    timer.m_OnDone.Add(+[] { Note("d"); });
    timer.m_OnTimerDone.Add(+[](Timer& done) {
        EXPECT_NEAR(done.DoneTimeOver(), 0.2f, 1e-6);
        EXPECT_EQ(done.Ratio(), 1);
        // m_OnDone has run before this, hence the d. The restart must survive the end of the
        // update, as IsStarted shows below.
        if (TakeTrace() == "uud") done.Start(0.3f);
    });
    timer.Resume();
    for (int i = 0; i < 3; ++i) timer.Update();
    EXPECT_TRUE(timer.IsStarted());
    // With the pause heeded, the update must leave the 0.3 seconds untouched.
    timer.SetHandlingPauseManager(true);
    PauseManager::Instance().Pause();
    timer.Update();
    EXPECT_EQ(timer.TimeLeft(), 0.3f);
}

TEST_F(Patterns, PauseListenersAreCalledWhileTheFlagIsSet) {
    struct Music : Object, IPausable {
        void OnPause() override { Note(PauseManager::Instance().IsPaused() ? "P" : "p"); }
        void OnResume() override { Note(PauseManager::Instance().IsPaused() ? "R" : "r"); }
    } music;
    PausableComponent listener(&music);
    PauseManager::Paused.Add(+[] { Note("<"); });
    PauseManager::Resumed.Add(+[] { Note(">"); });
    PauseManager::Instance().Pause();
    EXPECT_TRUE(listener.IsPaused());
    PauseManager::Instance().Resume();
    // Pause raises its event, sets the flag, then calls listeners; Resume calls them first, then
    // clears the flag and raises its event.
    EXPECT_EQ(TakeTrace(), "<PR>");
    listener.Unregister();
    PauseManager::Instance().Pause();
    EXPECT_EQ(TakeTrace(), "<");
    Chair chair;
    EXPECT_THROW(PausableComponent{&chair}, ArgumentError);
}

TEST_F(Patterns, PauseEventsAreRaisedWhileTheFlagIsClear) {
    const auto note = +[] { Note(PauseManager::Instance().IsPaused() ? "P" : "p"); };
    PauseManager::Paused.Add(note);
    PauseManager::Resumed.Add(note);
    PauseManager& pause = PauseManager::Instance();
    pause.Resume();
    pause.Pause();
    // Neither a second Pause nor a Resume without a pause raises an event.
    pause.Pause();
    EXPECT_EQ(TakeTrace(), "p");
    EXPECT_TRUE(pause.IsPaused());
    pause.Resume();
    EXPECT_EQ(TakeTrace(), "p");
}

namespace {
class Sheep : public Component {
public:
    Routine Count() {
        while (true) {
            Note("*");
            co_await NextFrame();
        }
    }
    Routine Wake() {
        const Ref<RunningRoutine> pause = StartRoutine(std::make_shared<WaitIfPaused>());
        co_await pause;
        Note("up");
    }
    Routine Nap() {
        const Wait second = Seconds(1);
        co_await second;
        Note("!");
    }
};
REGISTER_TYPE(Sheep)
} // namespace

TEST_F(Patterns, StoppableRoutinesAreSuspendedWhilePaused) {
    auto& sheep = SceneObject::Create("sheep").AddComponent<Sheep>();
    const auto held = StartStoppableCoroutine(&sheep, sheep.Count());
    m_Runtime.Frame();
    // The first mark is made at the start itself, the second by the frame.
    EXPECT_EQ(TakeTrace(), "**");
    PauseManager::Instance().Pause();
    m_Runtime.Frame();
    EXPECT_EQ(TakeTrace(), "");
    // false exempts this routine from the pause: one mark at its start and one for each of the two
    // frames.
    const auto free = StartStoppableCoroutine(&sheep, sheep.Count(), false);
    held->Stop();
    m_Runtime.Frames(2);
    EXPECT_EQ(TakeTrace(), "***");
    EXPECT_FALSE(held->Running);
    PauseManager::Instance().Resume();
    free->Stop();
    m_Runtime.Frame();
    EXPECT_EQ(TakeTrace(), "");
}

TEST_F(Patterns, AWaitThatEndsDuringThePauseIsRestarted) {
    auto& sheep = SceneObject::Create("sheep").AddComponent<Sheep>();
    StartStoppableCoroutine(&sheep, sheep.Nap());
    m_Runtime.RunFor(0.2);
    PauseManager::Instance().Pause();
    m_Runtime.RunFor(5);
    PauseManager::Instance().Resume();
    // The 1 second wait ran out during the pause. Resuming starts it afresh, so 0.1 is too short
    // and the further 1 second is enough.
    m_Runtime.RunFor(0.1);
    EXPECT_EQ(TakeTrace(), "");
    m_Runtime.RunFor(1);
    EXPECT_EQ(TakeTrace(), "!");
}

TEST_F(Patterns, ARoutineWaitsForTheEndOfThePause) {
    auto& sheep = SceneObject::Create("sheep").AddComponent<Sheep>();
    PauseManager::Instance().Pause();
    sheep.StartRoutine(sheep.Wake());
    m_Runtime.Frames(5);
    EXPECT_EQ(TakeTrace(), "");
    PauseManager::Instance().Resume();
    m_Runtime.Frames(3);
    EXPECT_EQ(TakeTrace(), "up");
}

TEST_F(Patterns, LateUpdatesRunAfterAllComponents) {
    struct Late : Component {
        void OnFrame() override { Note("2"); }
    };
    SceneObject::Create("late").AddComponent<Late>();
    // Added before the early callback, so the order 123 comes from the phases and not from the
    // order of adding.
    UpdateRunner::LateUpdateCallback.Add(+[] { Note("3"); });
    UpdateRunner::UpdateCallback.Add(+[] { Note("1"); });
    m_Runtime.Frame();
    EXPECT_EQ(TakeTrace(), "123");
}

TEST_F(Patterns, MethodsAreCalledByPartOfTheirName) {
    struct Bell : Component {
        static void Describe(Type<Bell>& type) {
            type.Inherits<Component>();
            type.Method("RingOnce", &Bell::RingOnce);
            type.Method("Polish", &Bell::Polish);
            type.Method("RingLoud", &Bell::RingLoud);
        }
        void RingOnce() { Note("1"); }
        void Polish() { Note("!"); }
        void RingLoud(std::string how) { Note(how); }
    };
    // Both methods with Ring in their name are called, in the order described; RingOnce takes no
    // argument and runs without LOUD.
    MethodInvoker::CallMethodWithNameContaining(SceneObject::Create("bell").AddComponent<Bell>(), "Ring",
                                                "LOUD");
    EXPECT_EQ(TakeTrace(), "1LOUD");
}

TEST_F(Patterns, AddedLoggersAreCalledOnceWithTags) {
    struct Logger : Object {
        void OnLog(const std::vector<std::string>& tags, const std::string& message,
                   const std::string& stack) {
            for (const auto& tag : tags) Note(tag + "|");
            Note(message + (stack.empty() ? "?" : ""));
        }
    } receiver;
    LogCapture log;
    const Dorizuv::DorizuvLog logger(&receiver, &Logger::OnLog);
    Dorizuv::AddLogger(logger);
    // An equal logger is already there, so this adds no second call.
    Dorizuv::AddLogger(logger);
    // The tags are split at commas; the empty one, the blank and the semicolon are dropped.
    Dorizuv::LogWarningFormat("A,,B ;", "{1} of {0}", 2.5f, true);
    EXPECT_EQ(TakeTrace(), "A|B|True of 2.5");
    Dorizuv::RemoveLogger(logger);
    Dorizuv::LogError("alone");
    EXPECT_EQ(TakeTrace(), "");
    EXPECT_EQ(log.Take(), "warning: True of 2.5\nerror: alone\n");
}

TEST_F(Patterns, EditorOnlyObjectsAreDestroyed) {
    Ref<SceneObject> guide = &SceneObject::Create("guide");
    // Adding the component destroys the object at once, with no frame in between, and the Ref
    // turns false.
    guide->AddComponent(TypeOf<EditorOnly>());
    EXPECT_FALSE(guide);
}
