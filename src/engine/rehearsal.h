#pragma once
// The game played by script: a line is one step, and fingers go through the same door as real ones. `./play
// --rehearse FILE` runs one on the virtual clock and ends with an error when a step fails.
//
//     seed 7                  chance begins anew from this seed
//     tap Kitchen/Dinner1     press and release on the active object of that name or path
//     hold Tap 3              keep a finger on it for 3 s
//     drag Soap Body 1.5      from one object to another, or to x,y, in 1.5 s
//     fingers 5 20            5 small fingers hammer the screen for 20 s
//     wait 2
//     expect log lamp is on   that text was logged since the last such step; waits for it up to 5 s
//     picture lamp.png
//     back                    the phone's back key
//     restart                 quit properly; a new process goes on with the next line, on the same data
//
// Objects are waited for up to 5 s. "#" begins a comment; a name with blanks stands in double quotes. An
// exception that the engine had to catch fails the step during which it was logged, unless the script says
// "exceptions allowed".
//
// Other rooms add steps. A step's function is called once a frame until it says that it is done:
//
//     static bool WaitForView(RehearsalStep& step) {
//         if (FlowManager::Instance().IsOpen(step.Word(0))) return true;
//         if (step.Seconds() > step.Number(1, 20)) step.Fail("the view on top is " + ...);
//         return false;
//     }
//     REHEARSAL_STEP("view", WaitForView)
#include "engine/vectors.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class SceneObject;

class RehearsalStep {
public:
    // What follows the step's name.
    const std::string& Word(size_t index) const; // a missing one fails the step
    std::string Rest(size_t from = 0) const;     // the words from there on, joined by blanks
    size_t Words() const { return m_Words.size(); }
    double Number(size_t index) const;
    double Number(size_t index, double otherwise) const;

    bool IsFirst() const { return m_Calls == 0; } // whether this is the step's first call
    double Seconds() const;                       // of game time since then
    [[noreturn]] void Fail(const std::string& whatWasSeen) const;

    // The active object of a name ("Lamp") or path ("Kitchen/Dinner1"); null while there is none.
    static SceneObject* FindObject(std::string_view name);
    // Its place on the screen in pixels, or that of "x,y". Waits: false while there is none; fails after 5 s.
    bool FindPlace(const std::string& word, Vector2& pixels) const;

    double Memory[4] = {}; // for the step's function, from call to call

private:
    friend class Rehearsal;
    std::vector<std::string> m_Words;
    double m_Begin = 0;
    uint64_t m_Calls = 0;
};

namespace detail {
struct RehearsalVerb {
    RehearsalVerb(std::string_view name, bool (*function)(RehearsalStep&));
    std::string_view Name;
    bool (*Function)(RehearsalStep&);
    RehearsalVerb* Next;
};
} // namespace detail

#define REHEARSAL_STEP2(NAME, FUNCTION, LINE)                                                                \
    static ::engine::detail::RehearsalVerb s_RehearsalVerb##LINE(NAME, FUNCTION);
#define REHEARSAL_STEP3(NAME, FUNCTION, LINE) REHEARSAL_STEP2(NAME, FUNCTION, LINE)
// The name may be two words, such as "expect saved".
#define REHEARSAL_STEP(NAME, FUNCTION) REHEARSAL_STEP3(NAME, FUNCTION, __COUNTER__)

} // namespace engine
