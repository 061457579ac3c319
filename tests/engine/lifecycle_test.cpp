// The order of callbacks when objects are created, activated, copied and destroyed. Tests compare the trace of the callbacks.
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/random.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "log_capture.h"

#include <gtest/gtest.h>

#include <functional>

using namespace engine;

namespace {

// Shared by all tracers, so the text shows the order of callbacks across objects.
std::string s_Trace;
void Note(const std::string& what) { s_Trace += (s_Trace.empty() ? "" : " ") + what; }
// Empties the trace as it returns it, so each check sees only what came after the one before.
std::string Taken() { return std::exchange(s_Trace, {}); }

// Adds its callbacks to the trace; tests set m_Do to act inside of them.
class Tracer : public Component {
public:
    // The names given here are what the engine can find at run time: SendMessage reaches Hear by
    // its name, and the test of copies expects the three fields in the clone.
    static void Describe(Type<Tracer>& type) {
        type.Inherits<Component>();
        type.Field("m_Friend", &Tracer::m_Friend);
        type.Field("m_Friends", &Tracer::m_Friends);
        type.Field("m_Number", &Tracer::m_Number);
        type.Method("Hear", &Tracer::Hear);
    }
    void Say(const char* what) {
        // Noted before m_Do acts, so whatever the action sets off stands behind its cause in the
        // trace.
        Note(Name() + "." + what);
        if (m_Do) m_Do(*this, what);
    }
    void OnCreate() override { Say("create"); }
    void OnEnable() override { Say("enable"); }
    void OnStart() override { Say("start"); }
    void OnFrame() override { Say("frame"); }
    void OnLateFrame() override { Say("late"); }
    void OnDisable() override { Say("disable"); }
    void OnHierarchyChanged() override { Say("moved"); }
    void OnDestroy() override { Say("destroy"); }
    void OnQuit() override { Say("quit"); }
    void Hear(std::string text) { Note(Name() + " hears " + text); }

    // One function for all tracers; it has to pick its moment by the object's name and the
    // callback.
    static std::function<void(Tracer&, std::string_view)> m_Do;
    Ref<Tracer> m_Friend;
    std::vector<Ref<SceneObject>> m_Friends;
    float m_Number = 0;
};
std::function<void(Tracer&, std::string_view)> Tracer::m_Do;
REGISTER_TYPE(Tracer)

// Destroys another object in its destructor.
class Keeper : public Component {
public:
    // Runs when the component is freed, which is later than its OnDestroy. The reference is tested
    // first, as the kept object may be gone by then.
    ~Keeper() override {
        if (m_Kept) DestroyNow(m_Kept.Get());
    }
    Ref<SceneObject> m_Kept;
};

// Creates a successor when it is destroyed, as some services do.
int s_Successors = 0;
class Successor : public Component {
public:
    void OnDestroy() override {
        // The limit ends a chain that would otherwise feed itself for ever, so a failure shows as
        // a wrong count and not as a test that hangs.
        if (++s_Successors < 1000) SceneObject::Create("next").AddComponent<Successor>();
    }
};

class Lifecycles : public testing::Test {
protected:
    // Drops what the objects of an earlier test wrote when their Runtime ended.
    void SetUp() override { Taken(); }
    // Must happen before m_Runtime is destroyed: the end of the runtime calls callbacks again, and
    // the function may refer to local variables of a test that has returned.
    void TearDown() override { Tracer::m_Do = nullptr; }
    Tracer& Make(const char* name, SceneObject* parent = nullptr, bool active = true) {
        SceneObject& object = SceneObject::Create(name, parent);
        // Set before the component is added. On an active object AddComponent calls OnCreate and
        // OnEnable at once; on an inactive one they wait.
        object.SetActive(active);
        return object.AddComponent<Tracer>();
    }
    Runtime m_Runtime;
};

} // namespace

TEST_F(Lifecycles, CreationIsInsideTheCallAndStartIsLater) {
    Tracer& a = Make("a");
    EXPECT_EQ(Taken(), "a.create a.enable");
    m_Runtime.Frame();
    EXPECT_EQ(Taken(), "a.start a.frame a.late");
    a.SetEnabled(false);
    m_Runtime.Frame();
    a.SetEnabled(true);
    m_Runtime.Frame();
    // Two frames ran, but the component was disabled in the first of them. OnStart doesn't come a
    // second time.
    EXPECT_EQ(Taken(), "a.disable a.enable a.frame a.late");
}

TEST_F(Lifecycles, InactiveComponentsAreCreatedByTheirFirstActivation) {
    SceneObject& root = SceneObject::Create("root");
    root.SetActive(false);
    // Builds root, a, b as a chain, each the child of the one before.
    Make("b", &Make("a", &root).Owner());
    m_Runtime.Frame();
    EXPECT_EQ(Taken(), "");
    root.SetActive(true);
    // The whole branch is created before any of it is enabled, parents first, so OnEnable can
    // count on its children having been created.
    EXPECT_EQ(Taken(), "a.create b.create a.enable b.enable");
    m_Runtime.Frame();
    EXPECT_EQ(Taken(), "a.start b.start a.frame b.frame a.late b.late");
}

TEST_F(Lifecycles, AnObjectMayDeactivateItselfInOnCreate) {
    Tracer::m_Do = [](Tracer& tracer, std::string_view what) {
        // Acts in the middle of the activation that root.SetActive(true) began, before a is
        // enabled and before b is created.
        if (tracer.Name() == "a" && what == "create") tracer.Owner().SetActive(false);
    };
    SceneObject& root = SceneObject::Create("root");
    root.SetActive(false);
    Tracer& a = Make("a", &root);
    Make("b", &a.Owner());
    root.SetActive(true);
    EXPECT_EQ(Taken(), "a.create"); // children wait
    Tracer::m_Do = nullptr;
    a.Owner().SetActive(true);
    // a was created already and is only enabled now, while b still needs both.
    EXPECT_EQ(Taken(), "b.create a.enable b.enable");
}

TEST_F(Lifecycles, ObjectsCreatedInAFrameStartInItAndRunFromTheNext) {
    Make("a");
    m_Runtime.Frame();
    Taken();
    Tracer::m_Do = [this](Tracer& tracer, std::string_view what) {
        if (what != "frame" || tracer.Name() != "a") return;
        Tracer::m_Do = nullptr;
        Make("b");
    };
    m_Runtime.Frame();
    // b starts between the frame and the late callbacks, but gets neither of these until the next
    // frame.
    EXPECT_EQ(Taken(), "a.frame b.create b.enable b.start a.late b.late");
    m_Runtime.Frame();
    EXPECT_EQ(Taken(), "a.frame b.frame a.late b.late");
}

TEST_F(Lifecycles, DestroyWaitsForTheEndOfTheFrame) {
    Tracer& a = Make("a");
    const Ref<Tracer> b = &Make("b", &a.Owner());
    m_Runtime.Frame();
    Taken();
    Tracer::m_Do = [](Tracer& tracer, std::string_view what) {
        if (what == "disable" || what == "destroy") tracer.Owner().SetActive(true); // too late
    };
    // Only asks for the end: b is still valid after this line and both objects get one more full
    // frame.
    Destroy(&a.Owner());
    EXPECT_TRUE(b);
    m_Runtime.Frame();
    // The child goes with its parent, and all of the branch is disabled before any of it is
    // destroyed.
    EXPECT_EQ(Taken(), "a.frame b.frame a.late b.late a.disable b.disable a.destroy b.destroy");
    EXPECT_FALSE(b);
    // Using a reference whose object has ended throws instead of reading freed memory.
    EXPECT_THROW(b->Name(), NullReference);
}

TEST_F(Lifecycles, DestroyNowEndsReferencesAtOnceAndFreesLater) {
    Tracer::m_Do = [](Tracer& tracer, std::string_view what) {
        if (what != "frame" || tracer.Name() != "a") return;
        const Ref<Tracer> self = &tracer;
        // Copied into a local variable, so that the friend can be reached after the tracer's own
        // object has been destroyed.
        const Ref<Tracer> next = tracer.m_Friend;
        DestroyNow(&tracer.Owner());
        DestroyNow(&next->Owner());
        EXPECT_FALSE(self);
        EXPECT_FALSE(next);
        EXPECT_EQ(tracer.m_Number, 7); // the memory is still there while the call lasts
    };
    Tracer& a = Make("a");
    a.m_Number = 7;
    a.m_Friend = &Make("b");
    m_Runtime.Frame();
    // b was destroyed before its turn, so it has no frame callback, and neither object gets a late
    // one.
    EXPECT_EQ(Taken(), "a.create a.enable b.create b.enable a.start b.start a.frame a.disable a.destroy "
                       "b.disable b.destroy");
}

TEST_F(Lifecycles, OnDestroyMayCreateAndDestroyObjects) {
    Tracer& a = Make("a");
    const Ref<Tracer> other = &Make("other");
    // Runs while the end of the frame is already destroying objects, so what it creates and
    // destroys meets a list that is being worked on.
    Tracer::m_Do = [&](Tracer& tracer, std::string_view what) {
        if (tracer.Name() != "a" || what != "destroy") return;
        SceneObject::Create("child", &tracer.Owner()).AddComponent<Tracer>(); // ends with its parent
        Make("new");
        // This request comes during the destruction at the end of a frame and is carried out at
        // the end of the following one.
        Destroy(&other->Owner());
    };
    m_Runtime.Frame();
    Destroy(&a.Owner());
    m_Runtime.Frame();
    EXPECT_TRUE(Scenes::FindObject("new"));
    EXPECT_FALSE(Scenes::FindObject("child"));
    EXPECT_TRUE(other); // waits for the next frame
    m_Runtime.Frame();
    EXPECT_FALSE(other);
}

TEST_F(Lifecycles, ADestructorMayDestroyObjects) {
    SceneObject& keeper = SceneObject::Create("keeper");
    const Ref<Tracer> kept = &Make("kept");
    // keeper has no tracer, so the trace shows only what happens to the kept object.
    keeper.AddComponent<Keeper>().m_Kept = &kept->Owner();
    m_Runtime.Frame();
    Taken();
    Destroy(&keeper);
    m_Runtime.Frames(2); // the second would still run what the first freed
    EXPECT_FALSE(kept);
    // One kept.frame for two frames: the first frame ends keeper, whose destructor takes the kept
    // object along.
    EXPECT_EQ(Taken(), "kept.frame kept.late kept.disable kept.destroy");
}

TEST_F(Lifecycles, ExceptionsAreLoggedAndTheFrameGoesOn) {
    LogCapture log;
    Tracer::m_Do = [](Tracer& tracer, std::string_view what) {
        if (tracer.Name() == "a" && what == "frame") throw ArgumentError("no soap");
    };
    Make("a");
    Make("b");
    m_Runtime.Frame();
    // The name of the object whose callback threw stands before the text of the error.
    EXPECT_EQ(log.Take(), "exception: a: no soap\n");
    // The exception costs a only the rest of that callback: b still has its turn, and a gets its
    // late callback. The trace begins with creation and start, so only its end is compared.
    EXPECT_TRUE(Taken().ends_with("a.frame b.frame a.late b.late"));
}

TEST_F(Lifecycles, ExceptionsAreLoggedWithTheCurrentName) {
    std::string log;
    // The listener writes into a local variable, so the one before it has to be put back before
    // the test returns.
    auto before = Log::SetListener([&](eLogLevel, std::string_view text) { log += text; });
    Tracer::m_Do = [](Tracer& tracer, std::string_view what) {
        if (what != "frame") return;
        // Renames the object just before the throw. A name fetched before the callback would be
        // out of date, or point to text that has been replaced.
        tracer.Owner().SetName("a sponge that is full of warm water and foam");
        throw ArgumentError("no soap");
    };
    Make("a sponge that is still dry");
    m_Runtime.Frame();
    Log::SetListener(before);
    EXPECT_EQ(log, "a sponge that is full of warm water and foam: no soap");
}

TEST_F(Lifecycles, ReferencesInsideACopyLeadToTheCopy) {
    Tracer& a = Make("a");
    Tracer& inside = Make("inside", &a.Owner());
    Tracer& outside = Make("outside");
    a.m_Friend = &inside;
    // One reference into the branch that will be copied, one out of it and one that is empty.
    a.m_Friends = {&inside.Owner(), &outside.Owner(), nullptr};
    a.m_Number = 3;
    // Closes a circle between a and inside, which the copy has to reproduce among its own objects.
    inside.m_Friend = &a;
    Taken();
    SceneObject& copy = Instantiate(a.Owner());
    // Only the top of the copy gets the addition to its name; the children keep theirs.
    EXPECT_EQ(Taken(), "a(Clone).create inside.create a(Clone).enable inside.enable");
    Tracer& copied = *copy.FindComponent<Tracer>();
    EXPECT_EQ(copied.m_Number, 3);
    EXPECT_EQ(copied.m_Friend, copy.Child("inside")->FindComponent<Tracer>());
    EXPECT_EQ(copied.m_Friends[0], copy.Child("inside"));
    // What lies outside the copied branch is shared, not copied, so this still leads to the
    // original.
    EXPECT_EQ(copied.m_Friends[1], &outside.Owner());
    EXPECT_EQ(copied.m_Friend->m_Friend, &copied);
}

TEST_F(Lifecycles, MessagesCallRegisteredMethods) {
    Make("a");
    Taken();
    SendMessage("a", "Hear", "you");
    // Neither an unknown method nor, below, an unknown object is an error; such messages leave no
    // trace.
    SendMessage("a", "Fly");
    SendMessage("nobody", "Hear", "you");
    EXPECT_EQ(Taken(), "a hears you");
}

TEST(Quitting, ReachesEveryComponentBeforeAnythingIsDestroyed) {
    {
        // Lives in a block of its own, because the callbacks under test come from its destructor.
        // This is why the test does without the fixture.
        Runtime runtime;
        SceneObject::Create("a").AddComponent<Tracer>();
        SceneObject::Create("b").AddComponent<Tracer>();
        Taken();
    }
    // All components hear of the quitting while everything still exists; then the objects go one
    // after another.
    EXPECT_EQ(Taken(), "a.quit b.quit a.disable a.destroy b.disable b.destroy");
}

// In builds with the address sanitiser, a second destruction shows as a memory error.
TEST_F(Lifecycles, CallbacksMayDestroyObjectsThatAreBeingDestroyed) {
    const auto doIn = [](const char* name, std::string_view when, std::function<Object*(Tracer&)> what) {
        // Captures by value, since the function stays in m_Do after doIn has returned.
        Tracer::m_Do = [=](Tracer& tracer, std::string_view callback) {
            if (tracer.Name() == name && callback == when) DestroyNow(what(tracer));
        };
    };
    const auto self = [](Tracer& tracer) { return &tracer.Owner(); };
    const auto parent = [](Tracer& tracer) { return tracer.Owner().Parent(); };
    struct {
        const char *Name, *When;
        // Chooses the object to destroy. For b it is the parent, so a child's callback destroys
        // the branch that is just being taken down.
        std::function<Object*(Tracer&)> What;
    } const cases[] = {
        {"a", "disable", self}, {"a", "destroy", self}, {"b", "disable", parent}, {"b", "destroy", parent}};
    for (const auto& test : cases) {
        Tracer& a = Make("a");
        Make("b", &a.Owner());
        const Ref<SceneObject> object = &a.Owner();
        Taken();
        doIn(test.Name, test.When, test.What);
        // Compared as string views, because == on two char pointers would compare addresses.
        if (test.When == std::string_view("destroy") && test.Name == std::string_view("a"))
            Destroy(&a); // only the component, whose callback destroys the object
        else
            Destroy(object.Get());
        m_Runtime.Frames(2);
        EXPECT_FALSE(object) << test.Name << " " << test.When;
        const std::string trace = Taken();
        // The first and the last place found are the same only if the text occurs no more than
        // once.
        EXPECT_EQ(trace.find("a.destroy"), trace.rfind("a.destroy")) << trace;
        EXPECT_EQ(trace.find("b.destroy"), trace.rfind("b.destroy")) << trace;
    }
}

TEST(Quitting, EndsAlthoughDestroyedObjectsCreateOthers) {
    {
        Runtime runtime;
        SceneObject::Create("first").AddComponent<Successor>();
    }
    EXPECT_EQ(s_Successors, 1) << "objects created while the runtime ends get no callbacks";
}

TEST_F(Lifecycles, ANewParentActivatesAnObjectWhereItStays) {
    SceneObject &off = SceneObject::Create("off"), &on = SceneObject::Create("on");
    off.SetActive(false);
    on.SetPosition({100, 0, 0});
    Tracer& a = Make("a", &off);
    a.Owner().SetPosition({5, 0, 0});
    float seen = 0;
    Tracer::m_Do = [&](Tracer& tracer, std::string_view what) {
        // Reads the position inside OnEnable, so it must be right by then and not only after
        // SetParent. If the 5 were simply taken over as an offset from the new parent at 100, this
        // would see 105.
        if (what == "enable") seen = tracer.Owner().Position().x;
    };
    a.Owner().SetParent(&on);
    EXPECT_EQ(seen, 5);
}

TEST_F(Lifecycles, SiblingsHaveAnOrder) {
    SceneObject& root = SceneObject::Create("root");
    Tracer &a = Make("a", &root), &b = Make("b", &root);
    Make("c", &a.Owner());
    Make("d", &root);
    const auto order = [&] {
        std::string names;
        for (const SceneObject* child : root.Children()) names += child->Name();
        return names;
    };
    Taken();
    // The order was a, b, d; with a at index 1 it is b, a, d. The callback goes to a and to its
    // child c, but not to the siblings that made room.
    a.Owner().SetSiblingIndex(1);
    EXPECT_EQ(order(), "bad");
    EXPECT_EQ(Taken(), "a.moved c.moved");
    // An index past the end means the last place, here 2 of three children.
    a.Owner().SetSiblingIndex(99);
    EXPECT_EQ(order(), "bda");
    EXPECT_EQ(a.Owner().SiblingIndex(), 2u);
    Taken();
    a.Owner().SetSiblingIndex(2);
    EXPECT_EQ(Taken(), "") << "nothing changed";
    // An object without a parent has an index too.
    root.SetSiblingIndex(0);
    EXPECT_EQ(root.SiblingIndex(), 0u);
    EXPECT_FALSE(b.Owner().IsBeingDestroyed());
    Destroy(&root);
    // The mark is set at once and on the children as well, although the objects live on until the
    // end of the frame.
    EXPECT_TRUE(b.Owner().IsBeingDestroyed());
}

namespace {
// Hooks are registered for the whole program, so this keeps them silent in the other tests.
bool s_TracesHooks = false;
void SecondHook() {
    if (s_TracesHooks) Note("second");
}
void FirstHook() {
    if (s_TracesHooks) Note("first");
}
// Registered ahead of FirstHook and still run after it: the number decides, not the order of these
// lines.
FRAME_HOOK(LAYOUT, 10, SecondHook)
FRAME_HOOK(LAYOUT, FirstHook)
NAME_LAYER("Cupboard", 31)
} // namespace

TEST_F(Lifecycles, HooksOfOnePhaseHaveAnOrder) {
    s_TracesHooks = true;
    m_Runtime.Frame();
    s_TracesHooks = false;
    EXPECT_EQ(Taken(), "first second");
}

TEST(Layers, AreNamedByTheGame) {
    EXPECT_EQ(Layers::Index("Cupboard"), 31);
    // A name that no layer has gives -1.
    EXPECT_EQ(Layers::Index("Cellar"), -1);
    // A mask made without arguments contains layer 31, while the inverted one below has lost it.
    EXPECT_TRUE(LayerMask().Has(31));
    EXPECT_FALSE((~LayerMask{31, Layers::GUI}).Has(31));
}

TEST(RandomNumbers, ContinueFromASavedState) {
    const Random::State state = Random::Save();
    const uint64_t next = Random::Bits();
    // Moves the generator further on, so that the last check can only pass if Restore takes it
    // back.
    Random::Bits();
    Random::Restore(state);
    EXPECT_EQ(Random::Bits(), next);
}
