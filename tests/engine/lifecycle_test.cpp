// One trace a case: which callbacks run, in which order, when things are made, switched, copied and destroyed.
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"
#include "pack.h"

#include <gtest/gtest.h>

#include <functional>

using namespace engine;

namespace {

std::string s_Trace;
void Note(const std::string& what) { s_Trace += (s_Trace.empty() ? "" : " ") + what; }
std::string Taken() { return std::exchange(s_Trace, {}); }

// Says what happens to it, and does in a callback what a case asks for.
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
    Make("b", &Make("a", &root).Self());
    m_Runtime.Frame();
    EXPECT_EQ(Taken(), "");
    root.SetActive(true);
    EXPECT_EQ(Taken(), "a.create b.create a.enable b.enable");
    m_Runtime.Frame();
    EXPECT_EQ(Taken(), "a.start b.start a.frame b.frame a.late b.late");
}

TEST_F(Lifecycles, AnObjectMaySwitchItselfOffWhileItIsCreated) {
    Witness::m_Do = [](Witness& witness, std::string_view what) {
        if (witness.Name() == "a" && what == "create") witness.Self().SetActive(false);
    };
    SceneObject& root = SceneObject::Create("root");
    root.SetActive(false);
    Witness& a = Make("a", &root);
    Make("b", &a.Self());
    root.SetActive(true);
    EXPECT_EQ(Taken(), "a.create"); // children wait
    Witness::m_Do = nullptr;
    a.Self().SetActive(true);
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
    const Ref<Witness> b = &Make("b", &a.Self());
    m_Runtime.Frame();
    Taken();
    Destroy(&a.Self());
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
        DestroyNow(&witness.Self());
        DestroyNow(&next->Self());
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
        SceneObject::Create("child", &witness.Self()).AddComponent<Witness>(); // ends with its parent
        Make("new");
        Destroy(&other->Self());
    };
    m_Runtime.Frame();
    Destroy(&a.Self());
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
    keeper.AddComponent<Keeper>().m_Kept = &kept->Self();
    m_Runtime.Frame();
    Taken();
    Destroy(&keeper);
    m_Runtime.Frames(2); // the second would still run what the first freed
    EXPECT_FALSE(kept);
    EXPECT_EQ(Taken(), "kept.frame kept.late kept.disable kept.destroy");
}

TEST_F(Lifecycles, WhatACallbackThrowsIsLoggedAndTheFrameGoesOn) {
    LogLines log;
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
        witness.Self().SetName("a sponge that is full of warm water and foam");
        throw ArgumentError("no soap");
    };
    Make("a sponge that is still dry");
    m_Runtime.Frame();
    Log::SetListener(before);
    EXPECT_EQ(log, "a sponge that is full of warm water and foam: no soap");
}

TEST_F(Lifecycles, ACopyLeadsItsInnerReferencesToItself) {
    Witness& a = Make("a");
    Witness& inside = Make("inside", &a.Self());
    Witness& outside = Make("outside");
    a.m_Friend = &inside;
    a.m_Friends = {&inside.Self(), &outside.Self(), nullptr};
    a.m_Number = 3;
    inside.m_Friend = &a;
    Taken();
    SceneObject& copy = Instantiate(a.Self());
    EXPECT_EQ(Taken(), "a(Clone).create inside.create a(Clone).enable inside.enable");
    Witness& copied = *copy.FindComponent<Witness>();
    EXPECT_EQ(copied.m_Number, 3);
    EXPECT_EQ(copied.m_Friend, copy.Child("inside")->FindComponent<Witness>());
    EXPECT_EQ(copied.m_Friends[0], copy.Child("inside"));
    EXPECT_EQ(copied.m_Friends[1], &outside.Self());
    EXPECT_EQ(copied.m_Friend->m_Friend, &copied);
}

TEST_F(Lifecycles, MessagesReachWhoeverIsThere) {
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
