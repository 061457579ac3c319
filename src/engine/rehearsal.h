#pragma once
// Rehearsals play the game by script, for tests. Each line is one step; its touches enter the same event queue as real ones.
// `./play --rehearse FILE` runs a script on the virtual clock and ends with an error when a step fails.
//
//     scene Workshop          in the first line: the scene to begin with; later: loads that scene again
//     seed 7                  restarts the random numbers from this seed
//     tap Kitchen/Dinner1     press and release on the active object of that name or path
//     hold Tap 3              keep a finger on it for 3 s
//     drag Soap Body 1.5      from one object to another, or to x,y, in 1.5 s
//     down 1 Cross            finger 1 presses there and stays down during the next steps
//     move 1 Body 0.5         it moves there in 0.5 s
//     up 1                    it is lifted
//     fingers 5 20            a monkey test: 5 fingers touch at random for 20 s, half of the times an object
//     wait 2
//     expect log lamp is on   that text was logged since the last such step; waits for it up to 5 s
//     expect sound Lamp       a clip of that name plays; waits for it up to 5 s
//     record lamp.wav 3       writes what is heard in the next 3 s
//     record lamp.wav         the same during the next steps, until "record stop" or the end
//     picture lamp.png        a screenshot; only the 200 x 200 pixels around an object: picture lamp.png Lamp 200
//     film lamp 0.5           a screenshot every 0.5 s into that folder (0001.png, ...) during the next steps, until
//                             "film stop" or the end
//     back                    the phone's back key
//     key TAB                 any key: UP, DOWN, LEFT, RIGHT, RETURN, ...
//     expect selected Yes     the control of that name has the keyboard focus; waits for it up to 5 s
//     background 60           another application has the screen for 60 s
//     focus off               the window loses the keyboard focus, as below a notification panel, until "focus on"
//     sometimes 20 focus off  that step at random moments during the next steps, every 20 s on average, until
//                             "sometimes stop" or the end; "on" soon follows each "off"
//     turn                    the device is rotated from landscape to portrait, or back
//     restart                 quit properly; a new process goes on with the next line, on the same data
//
// Objects are waited for up to 5 s. "#" begins a comment; a name with blanks stands in double quotes. An
// exception that the engine had to catch fails the step during which it was logged, unless the script says
// "exceptions allowed".
//
// Other folders add steps of their own. A step's function is called once a frame until it returns true:
//
//     static bool WaitForView(RehearsalStep& step) {
//         if (FlowManager::Instance().IsOpen(step.Word(0))) return true;
//         if (step.Seconds() > step.Number(1, 20)) step.Fail("the view on top is " + ...);
//         return false;
//     }
//     REHEARSAL_STEP("view", WaitForView)
#include "engine/objects/registered.h"
#include "engine/objects/vectors.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class SceneObject;

class RehearsalStep {
public:
    // The words after the step's name.
    const std::string& Word(size_t index) const; // a missing one fails the step
    std::string Rest(size_t from = 0) const;     // the words from there on, joined by blanks
    size_t Words() const { return m_Words.size(); }
    double Number(size_t index) const;
    double Number(size_t index, double defaultValue) const;
    bool IsOn(size_t index) const; // of the words "on" and "off"; another one fails the step

    double Seconds() const; // of game time since the step's first call
    // Fails when the step has lasted longer than that, in game time.
    void FailAfter(double seconds, const std::string& reason) const;
    [[noreturn]] void Fail(const std::string& reason) const;
    // Data that the step's function keeps between its calls; default-constructed by the first one.
    template <class T> T& State() {
        if (!m_State) m_State = std::make_shared<T>();
        return *static_cast<T*>(m_State.get());
    }

    // A step that begins now: for a step that calls the functions of other steps.
    static RehearsalStep New(std::vector<std::string> words = {});

    // Runs in the background of the next steps: called after each frame, and a last time by StopBackgroundTask or at the end
    // of the script. A second one of the same name ends the first.
    using BackgroundTask = std::function<void(bool isLast)>;
    static void StartBackgroundTask(const std::string& name, BackgroundTask task);
    static void StopBackgroundTask(const std::string& name);

    // A file in the folder for pictures.
    static std::string OutputFile(const std::string& name);
    // The active object of a name ("Lamp") or path ("Kitchen/Dinner1"); null while there is none.
    static SceneObject* FindObject(std::string_view name);
    // The pixel at which to touch the object of that name, or the given pixel ("512,300"). Nothing while the object is missing
    // or off the screen; after 5 s of that the step fails.
    std::optional<Vector2> FindPosition(const std::string& word) const;

private:
    friend class Rehearsal;
    std::vector<std::string> m_Words;
    std::shared_ptr<void> m_State;
    double m_Begin = 0;
};

namespace detail {
struct RehearsalCommand : Registered<RehearsalCommand> {
    RehearsalCommand(std::string_view name, bool (*function)(RehearsalStep&))
        : Name(name)
        , Function(function) {}
    std::string_view Name;
    bool (*Function)(RehearsalStep&);
};
} // namespace detail

// Runs a script from a given line on. Only application.cpp uses it.
class Rehearsal {
public:
    struct Options {
        std::string File, Pictures;
        int FromLine = 1;
    };
    enum class eEnd { PASSED, FAILED, RESTART };

    explicit Rehearsal(Options options); // a faulty file throws ContentError
    eEnd Run(const std::function<void()>& runFrame);
    int NextLine() const;                                          // where to go on after a restart
    const std::string& FirstScene() const { return m_FirstScene; } // empty when the script names none

private:
    struct Line {
        int Number;
        std::string Text;
        const detail::RehearsalCommand* Command;
        RehearsalStep Step;
    };
    void Read();
    bool Play(Line& line, const std::function<void()>& runFrame);
    std::string ErrorMessage(const Line& line, const std::string& what) const;

    Options m_Options;
    std::vector<Line> m_Lines;
    std::string m_FirstScene;
    size_t m_Next = 0;
};

// The name may be two words, such as "expect saved".
#define REHEARSAL_STEP(NAME, FUNCTION)                                                                       \
    static const ::engine::detail::RehearsalCommand ENGINE_UNIQUE_NAME(NAME, FUNCTION);

} // namespace engine
