// One trace a case: which callbacks run, in which order, when things are made, switched, copied and destroyed.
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

std::string s_Trace;
void Note(const std::string& what) { s_Trace += (s_Trace.empty() ? "" : " ") + what; }
std::string Taken() { return std::exchange(s_Trace, {}); }

// Logs its callbacks, and does in one of them what a case asks for.
class Witness : public Component {
public:
    static void Describe(Type<Witness>& type) {
        type.Inherits<Component>();
        type.Field("m_Friend", &Witness::m_Friend);
        type.Field("m_Friends", &Witness::m_Friends);
        type.Field("m_Number", &Witness::m_Number);
        type.Method("Hear", &Witness::Hear);
    }
    void Say(const char* what) {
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

    static std::function<void(Witness&, std::string_view)> m_Do;
    Ref<Witness> m_Friend;
    std::vector<Ref<SceneObject>> m_Friends;
    float m_Number = 0;
};
std::function<void(Witness&, std::string_view)> Witness::m_Do;
REGISTER_TYPE(Witness)

// Takes another object with it when its memory is freed.
class Keeper : public Component {
public:
    ~Keeper() override {
        if (m_Kept) DestroyNow(m_Kept.Get());
    }
    Ref<SceneObject> m_Kept;
};

// Creates a successor when it is destroyed, as some services do.
int s_Heirs = 0;
class Heir : public Component {
public:
    void OnDestroy() override {
        if (++s_Heirs < 1000) SceneObject::Create("next").AddComponent<Heir>();
    }
};

class Lifecycles : public testing::Test {
protected:
    void SetUp() override { Taken(); }
    void TearDown() override { Witness::m_Do = nullptr; }
    Witness& Make(const char* name, SceneObject* parent = nullptr, bool active = true) {
        SceneObject& object = SceneObject::Create(name, parent);
        object.SetActive(active);
        return object.AddComponent<Witness>();
    }
    Runtime m_Runtime;
};

} // namespace

TEST_F(Lifecycles, CreationIsInsideTheCallAndStartIsLater) {
    Witness& a = Make("a");
    EXPECT_EQ(Taken(), "a.create a.enable");
    m_Runtime.Frame();
    EXPECT_EQ(Taken(), "a.start a.frame a.late");
    a.SetEnabled(false);
    m_Runtime.Frame();
    a.SetEnabled(true);
    m_Runtime.Frame();
    EXPECT_EQ(Taken(), "a.disable a.enable a.frame a.late");
}

TEST_F(Lifecycles, InactiveThingsAreCreatedByTheirFirstActivation) {
    SceneObject& root = SceneObject::Create("root");
    root.SetActive(false);
    Make("b", &Make("a", &root).Owner());
    m_Runtime.Frame();
    EXPECT_EQ(Taken(), "");
    root.SetActive(true);
    EXPECT_EQ(Taken(), "a.create b.create a.enable b.enable");
    m_Runtime.Frame();
    EXPECT_EQ(Taken(), "a.start b.start a.frame b.frame a.late b.late");
}

TEST_F(Lifecycles, AnObjectMaySwitchItselfOffWhileItIsCreated) {
    Witness::m_Do = [](Witness& witness, std::string_view what) {
        if (witness.Name() == "a" && what == "create") witness.Owner().SetActive(false);
    };
    SceneObject& root = SceneObject::Create("root");
    root.SetActive(false);
    Witness& a = Make("a", &root);
    Make("b", &a.Owner());
    root.SetActive(true);
    EXPECT_EQ(Taken(), "a.create"); // children wait
    Witness::m_Do = nullptr;
    a.Owner().SetActive(true);
    EXPECT_EQ(Taken(), "b.create a.enable b.enable");
}

TEST_F(Lifecycles, WhatAFrameMakesStartsInItAndRunsFromTheNext) {
    Make("a");
    m_Runtime.Frame();
    Taken();
    Witness::m_Do = [this](Witness& witness, std::string_view what) {
        if (what != "frame" || witness.Name() != "a") return;
        Witness::m_Do = nullptr;
        Make("b");
    };
    m_Runtime.Frame();
    EXPECT_EQ(Taken(), "a.frame b.create b.enable b.start a.late b.late");
    m_Runtime.Frame();
    EXPECT_EQ(Taken(), "a.frame b.frame a.late b.late");
}

TEST_F(Lifecycles, DestroyWaitsForTheEndOfTheFrame) {
    Witness& a = Make("a");
    const Ref<Witness> b = &Make("b", &a.Owner());
    m_Runtime.Frame();
    Taken();
    Destroy(&a.Owner());
    EXPECT_TRUE(b);
    m_Runtime.Frame();
    EXPECT_EQ(Taken(), "a.frame b.frame a.late b.late a.disable b.disable a.destroy b.destroy");
    EXPECT_FALSE(b);
    EXPECT_THROW(b->Name(), NullReference);
}

TEST_F(Lifecycles, DestroyNowEndsReferencesAtOnceAndFreesLater) {
    Witness::m_Do = [](Witness& witness, std::string_view what) {
        if (what != "frame" || witness.Name() != "a") return;
        const Ref<Witness> self = &witness;
        const Ref<Witness> next = witness.m_Friend;
        DestroyNow(&witness.Owner());
        DestroyNow(&next->Owner());
        EXPECT_FALSE(self);
        EXPECT_FALSE(next);
        EXPECT_EQ(witness.m_Number, 7); // the memory is still there while the call lasts
    };
    Witness& a = Make("a");
    a.m_Number = 7;
    a.m_Friend = &Make("b");
    m_Runtime.Frame();
    EXPECT_EQ(Taken(), "a.create a.enable b.create b.enable a.start b.start a.frame a.disable a.destroy "
                       "b.disable b.destroy");
}

TEST_F(Lifecycles, DestroyCallbacksMayMakeAndDestroy) {
    Witness& a = Make("a");
    const Ref<Witness> other = &Make("other");
    Witness::m_Do = [&](Witness& witness, std::string_view what) {
        if (witness.Name() != "a" || what != "destroy") return;
        SceneObject::Create("child", &witness.Owner()).AddComponent<Witness>(); // ends with its parent
        Make("new");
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

TEST_F(Lifecycles, ADestructorMayDestroy) {
    SceneObject& keeper = SceneObject::Create("keeper");
    const Ref<Witness> kept = &Make("kept");
    keeper.AddComponent<Keeper>().m_Kept = &kept->Owner();
    m_Runtime.Frame();
    Taken();
    Destroy(&keeper);
    m_Runtime.Frames(2); // the second would still run what the first freed
    EXPECT_FALSE(kept);
    EXPECT_EQ(Taken(), "kept.frame kept.late kept.disable kept.destroy");
}

TEST_F(Lifecycles, WhatACallbackThrowsIsLoggedAndTheFrameGoesOn) {
    LogCapture log;
    Witness::m_Do = [](Witness& witness, std::string_view what) {
        if (witness.Name() == "a" && what == "frame") throw ArgumentError("no soap");
    };
    Make("a");
    Make("b");
    m_Runtime.Frame();
    EXPECT_EQ(log.Take(), "exception: a: no soap\n");
    EXPECT_TRUE(Taken().ends_with("a.frame b.frame a.late b.late"));
}

TEST_F(Lifecycles, WhoeverIsRenamedAndThrowsIsLoggedByTheNewName) {
    std::string log;
    auto before = Log::SetListener([&](eLogLevel, std::string_view text) { log += text; });
    Witness::m_Do = [](Witness& witness, std::string_view what) {
        if (what != "frame") return;
        witness.Owner().SetName("a sponge that is full of warm water and foam");
        throw ArgumentError("no soap");
    };
    Make("a sponge that is still dry");
    m_Runtime.Frame();
    Log::SetListener(before);
    EXPECT_EQ(log, "a sponge that is full of warm water and foam: no soap");
}

TEST_F(Lifecycles, ACopyLeadsItsInnerReferencesToItself) {
    Witness& a = Make("a");
    Witness& inside = Make("inside", &a.Owner());
    Witness& outside = Make("outside");
    a.m_Friend = &inside;
    a.m_Friends = {&inside.Owner(), &outside.Owner(), nullptr};
    a.m_Number = 3;
    inside.m_Friend = &a;
    Taken();
    SceneObject& copy = Instantiate(a.Owner());
    EXPECT_EQ(Taken(), "a(Clone).create inside.create a(Clone).enable inside.enable");
    Witness& copied = *copy.FindComponent<Witness>();
    EXPECT_EQ(copied.m_Number, 3);
    EXPECT_EQ(copied.m_Friend, copy.Child("inside")->FindComponent<Witness>());
    EXPECT_EQ(copied.m_Friends[0], copy.Child("inside"));
    EXPECT_EQ(copied.m_Friends[1], &outside.Owner());
    EXPECT_EQ(copied.m_Friend->m_Friend, &copied);
}

TEST_F(Lifecycles, MessagesCallRegisteredMethods) {
    Make("a");
    Taken();
    SendMessage("a", "Hear", "you");
    SendMessage("a", "Fly");
    SendMessage("nobody", "Hear", "you");
    EXPECT_EQ(Taken(), "a hears you");
}

TEST(Quitting, ReachesEveryComponentBeforeAnythingIsDestroyed) {
    {
        Runtime runtime;
        SceneObject::Create("a").AddComponent<Witness>();
        SceneObject::Create("b").AddComponent<Witness>();
        Taken();
    }
    EXPECT_EQ(Taken(), "a.quit b.quit a.disable a.destroy b.disable b.destroy");
}

// Each case ends something that is already ending; in sanitised builds the memory tells.
TEST_F(Lifecycles, CallbacksMayDestroyWhatIsBeingDestroyed) {
    const auto doIn = [](const char* name, std::string_view when, std::function<Object*(Witness&)> what) {
        Witness::m_Do = [=](Witness& witness, std::string_view callback) {
            if (witness.Name() == name && callback == when) DestroyNow(what(witness));
        };
    };
    const auto self = [](Witness& witness) { return &witness.Owner(); };
    const auto parent = [](Witness& witness) { return witness.Owner().Parent(); };
    struct {
        const char *Name, *When;
        std::function<Object*(Witness&)> What;
    } const cases[] = {
        {"a", "disable", self}, {"a", "destroy", self}, {"b", "disable", parent}, {"b", "destroy", parent}};
    for (const auto& test : cases) {
        Witness& a = Make("a");
        Make("b", &a.Owner());
        const Ref<SceneObject> object = &a.Owner();
        Taken();
        doIn(test.Name, test.When, test.What);
        if (test.When == std::string_view("destroy") && test.Name == std::string_view("a"))
            Destroy(&a); // only the component: it takes its object along
        else
            Destroy(object.Get());
        m_Runtime.Frames(2);
        EXPECT_FALSE(object) << test.Name << " " << test.When;
        const std::string trace = Taken();
        EXPECT_EQ(trace.find("a.destroy"), trace.rfind("a.destroy")) << trace;
        EXPECT_EQ(trace.find("b.destroy"), trace.rfind("b.destroy")) << trace;
    }
}

TEST(Quitting, EndsAlthoughDestroyedObjectsCreateOthers) {
    {
        Runtime runtime;
        SceneObject::Create("first").AddComponent<Heir>();
    }
    EXPECT_EQ(s_Heirs, 1) << "what is made while the world ends never comes to life";
}

TEST_F(Lifecycles, ANewParentActivatesAnObjectWhereItStays) {
    SceneObject &off = SceneObject::Create("off"), &on = SceneObject::Create("on");
    off.SetActive(false);
    on.SetPosition({100, 0, 0});
    Witness& a = Make("a", &off);
    a.Owner().SetPosition({5, 0, 0});
    float seen = 0;
    Witness::m_Do = [&](Witness& witness, std::string_view what) {
        if (what == "enable") seen = witness.Owner().Position().x;
    };
    a.Owner().SetParent(&on);
    EXPECT_EQ(seen, 5);
}

TEST_F(Lifecycles, SiblingsHaveAnOrder) {
    SceneObject& root = SceneObject::Create("root");
    Witness &a = Make("a", &root), &b = Make("b", &root);
    Make("c", &a.Owner());
    Make("d", &root);
    const auto order = [&] {
        std::string names;
        for (const SceneObject* child : root.Children()) names += child->Name();
        return names;
    };
    Taken();
    a.Owner().SetSiblingIndex(1);
    EXPECT_EQ(order(), "bad");
    EXPECT_EQ(Taken(), "a.moved c.moved");
    a.Owner().SetSiblingIndex(99);
    EXPECT_EQ(order(), "bda");
    EXPECT_EQ(a.Owner().SiblingIndex(), 2u);
    Taken();
    a.Owner().SetSiblingIndex(2);
    EXPECT_EQ(Taken(), "") << "nothing changed";
    root.SetSiblingIndex(0);
    EXPECT_EQ(root.SiblingIndex(), 0u);
    EXPECT_FALSE(b.Owner().IsBeingDestroyed());
    Destroy(&root);
    EXPECT_TRUE(b.Owner().IsBeingDestroyed());
}

namespace {
bool s_TellsLayout = false;
void LayOutLater() {
    if (s_TellsLayout) Note("layout");
}
void LayOut() {
    if (s_TellsLayout) Note("poses");
}
FRAME_HOOK(LAYOUT, 10, LayOutLater)
FRAME_HOOK(LAYOUT, LayOut)
NAME_LAYER("Cupboard", 31)
} // namespace

TEST_F(Lifecycles, HooksOfOnePhaseHaveAnOrder) {
    s_TellsLayout = true;
    m_Runtime.Frame();
    s_TellsLayout = false;
    EXPECT_EQ(Taken(), "poses layout");
}

TEST(Layers, AreNamedByTheGame) {
    EXPECT_EQ(Layers::Index("Cupboard"), 31);
    EXPECT_EQ(Layers::Index("Cellar"), -1);
    EXPECT_TRUE(LayerMask().Has(31));
    EXPECT_FALSE((~LayerMask{31, Layers::GUI}).Has(31));
}

TEST(RandomNumbers, ContinueFromASavedState) {
    const Random::State state = Random::Save();
    const uint64_t next = Random::Bits();
    Random::Bits();
    Random::Restore(state);
    EXPECT_EQ(Random::Bits(), next);
}
