/*
 * Checks the call order, removal and lifetime rules of `Event` and `Callback`. Listeners append
 * their name and the number they receive to one shared string, so a single comparison shows who
 * was called, in which order and with what. `Raise` empties that string first and passes 1; tests
 * that destroy the event, expect an exception or pass another number call it directly and read the
 * string themselves.
 */
#include "engine/objects/event.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

using namespace engine;

namespace {

std::string s_Heard;

class Listener : public Object {
public:
    explicit Listener(std::string name)
        : m_Name(std::move(name)) {}
    void Hear(int number) {
        s_Heard += m_Name + std::to_string(number) + " ";
        // Runs after the entry is written, so a listener's own entry stands before those its hook
        // causes.
        if (m_Then) m_Then();
    }
    std::string m_Name;
    std::function<void()> m_Then;
};

class Events : public testing::Test {
protected:
    void SetUp() override { s_Heard.clear(); }
    std::string Raise() {
        s_Heard.clear();
        (*m_Event)(1);
        return s_Heard;
    }
    // Held by pointer, so that a handler can destroy the event in the middle of a raise.
    std::unique_ptr<Event<int>> m_Event = std::make_unique<Event<int>>();
    Listener a{"a"}, b{"b"}, c{"c"};
};

} // namespace

TEST_F(Events, HandlersAreCalledInOrderAndTheLastAddedIsRemovedFirst) {
    m_Event->Add(&a, &Listener::Hear);
    m_Event->Add(&b, &Listener::Hear);
    m_Event->Add(&a, &Listener::Hear);
    EXPECT_EQ(Raise(), "a1 b1 a1 ");
    // Of the two entries of `a`, the later one goes.
    m_Event->Remove(&a, &Listener::Hear);
    EXPECT_EQ(Raise(), "a1 b1 ");
    m_Event->Replace(&a, &Listener::Hear);
    EXPECT_EQ(Raise(), "b1 a1 ");
}

TEST_F(Events, ChangesDuringARaiseCountFromTheNextOne) {
    m_Event->Add(&a, &Listener::Hear);
    m_Event->Add(&b, &Listener::Hear);
    a.m_Then = [&] {
        m_Event->Remove(&b, &Listener::Hear);
        m_Event->Add(&c, &Listener::Hear);
    };
    // The raise keeps to the list it began with: the removed `b` still hears it, the added `c`
    // does not.
    EXPECT_EQ(Raise(), "a1 b1 ");
    a.m_Then = nullptr;
    EXPECT_EQ(Raise(), "a1 c1 ");
}

TEST_F(Events, AHandlerMayDestroyTheEventAndOtherListeners) {
    auto doomed = std::make_unique<Listener>("doomed");
    m_Event->Add(&a, &Listener::Hear);
    m_Event->Add(doomed.get(), &Listener::Hear);
    m_Event->Add(&b, &Listener::Hear);
    a.m_Then = [&] {
        doomed.reset();
        m_Event.reset();
    };
    (*m_Event)(1);
    // `b` is still called although the event is gone by then.
    EXPECT_EQ(s_Heard, "a1 b1 ");
}

TEST_F(Events, NestedRaisesSkipDeadListeners) {
    auto doomed = std::make_unique<Listener>("doomed");
    m_Event->Add(doomed.get(), &Listener::Hear);
    m_Event->Add(&a, &Listener::Hear);
    m_Event->Add(&b, &Listener::Hear);
    doomed.reset();
    a.m_Then = [&] {
        a.m_Then = nullptr;
        (*m_Event)(2); // finds the dead one while the outer raise still iterates over the list
    };
    // `a` hears 1 and raises 2 for itself and `b`; then the outer raise goes on to `b`.
    EXPECT_EQ(Raise(), "a1 a2 b2 b1 ");
}

TEST_F(Events, AnExceptionEndsTheRaise) {
    m_Event->Add(&a, &Listener::Hear);
    m_Event->Add(&b, &Listener::Hear);
    a.m_Then = [] { throw std::runtime_error("enough"); };
    EXPECT_THROW((*m_Event)(1), std::runtime_error);
    EXPECT_EQ(s_Heard, "a1 ");
    a.m_Then = nullptr;
    EXPECT_EQ(Raise(), "a1 b1 ");
}

TEST_F(Events, ACallbackOfADeadOwnerThrows) {
    auto owner = std::make_unique<Listener>("owner");
    const Callback<int> method(owner.get(), &Listener::Hear);
    // The lambda does not use its owner, yet the owner's death must stop it too.
    const Callback<int> function(owner.get(), [](int number) { s_Heard += std::to_string(number); });
    method(3);
    function(4);
    EXPECT_EQ(s_Heard, "owner3 4");
    EXPECT_EQ(method, Callback<int>(owner.get(), &Listener::Hear));
    EXPECT_FALSE(method == function);
    owner.reset();
    EXPECT_THROW(method(3), NullReference);
    EXPECT_THROW(function(4), NullReference);
    EXPECT_THROW(Callback<int>()(1), NullReference);
}

TEST(Callbacks, MayBeReplacedWhileTheyRun) {
    Listener owner{"owner"};
    static Callback<> back;
    static size_t length;
    // The captured text is read after `back` was replaced, which works only if the running
    // function outlives the assignment.
    back = {&owner, [text = std::string(100, 'x')] {
                back = nullptr;
                length = text.size();
            }};
    back();
    EXPECT_EQ(length, 100u);
}

TEST_F(Events, ACopyHasAListOfItsOwn) {
    m_Event->Add(&a, &Listener::Hear);
    Event<int> copy = *m_Event;
    copy.Add(&b, &Listener::Hear);
    EXPECT_EQ(Raise(), "a1 ");
    s_Heard.clear();
    copy(2);
    EXPECT_EQ(s_Heard, "a2 b2 ");
}
