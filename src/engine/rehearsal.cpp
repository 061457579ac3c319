/*
 * Plays a script of steps against the running game and reports the first that fails. Reading turns
 * each line into a command and a RehearsalStep; Run then calls the command's function, with a
 * frame between calls, until it returns true. A function therefore must not wait itself: it keeps
 * its progress in the step's state and returns false. Failures travel as exceptions to Play.
 * Background tasks in s_Tasks run after each frame beside the current step, and the Transcript,
 * which lives as long as Run, listens to the log for all of them.
 */
#include "engine/rehearsal.h"

#include "engine/canvas/event_system.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/collider.h"
#include "engine/graphics/drawing.h"
#include "engine/graphics/renderer.h"
#include "engine/graphics/window.h"
#include "engine/host/device.h"
#include "engine/host/input.h"
#include "engine/objects/clock.h"
#include "engine/objects/log.h"
#include "engine/objects/numbers.h"
#include "engine/objects/random.h"
#include "engine/objects/resources.h"
#include "engine/objects/runtime.h"
#include "engine/objects/scenes.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <map>
#include <mutex>
#include <random>

namespace engine {

namespace {

constexpr double TIMEOUT = 5;       // seconds of game time that a step waits for what it needs
constexpr double TAP_LENGTH = 0.08; // seconds that a finger stays down

uint64_t s_StepSeed = 1; // of random steps, which must not change the game's random numbers
// Set by the constructor of Rehearsal, as the step functions can't reach its options; OutputFile
// puts its names below it.
std::string s_PicturesFolder;
// Run looks at it between two lines, so the step that sets it still ends in the usual way.
bool s_WantsRestart = false;

// Ends the line being played: Play catches it and prints its text with the line. Thrown in a
// background task, it fails whatever line is waiting at that moment.
class StepFailure : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Prints what the game logs, with the game time, and keeps it for "expect log".
class Transcript;
// Lets step functions, which get nothing but their RehearsalStep, reach the transcript. Null
// outside Run.
Transcript* s_Transcript = nullptr;

class Transcript {
public:
    Transcript() {
        s_Transcript = this;
        // Replaces the earlier listener, which hears nothing until the destructor puts it back.
        m_Earlier = Log::SetListener([this](eLogLevel level, std::string_view text) { Take(level, text); });
    }
    ~Transcript() {
        Log::SetListener(m_Earlier);
        s_Transcript = nullptr;
    }

    // Whether a line since the last one found has that text.
    bool Find(const std::string& text) {
        // Guards against a line logged from another thread during the search, as Take would then
        // change the vector.
        const std::scoped_lock lock(m_Mutex);
        for (size_t i = m_Read; i < m_Lines.size(); ++i) {
            if (m_Lines[i].find(text) == std::string::npos) continue;
            // Goes on behind the line found, so steps must expect texts in the order they are
            // logged, and the same text twice needs two lines. When nothing is found the mark
            // stays, and the next frame searches the same lines again.
            m_Read = i + 1;
            return true;
        }
        return false;
    }
    // The first exception logged since the last call; empty when exceptions are allowed.
    std::string TakeException() {
        const std::scoped_lock lock(m_Mutex);
        return AreExceptionsAllowed ? std::string() : std::exchange(m_Exception, {});
    }
    bool AreExceptionsAllowed = false;

private:
    void Take(eLogLevel level, std::string_view text) {
        const std::scoped_lock lock(m_Mutex);
        // Stored with the prefix of its level, so "expect log" can ask for that too.
        m_Lines.push_back(std::string(Log::Prefix(level)).append(text));
        // Later exceptions are printed but not kept until the first has been taken.
        if (level == eLogLevel::EXCEPTION && m_Exception.empty()) m_Exception = text;
        std::printf("%8.2f  %s\n", Clock::Now(), m_Lines.back().c_str());
        std::fflush(stdout);
    }

    std::mutex m_Mutex;
    std::vector<std::string> m_Lines;
    size_t m_Read = 0;
    std::string m_Exception;
    Log::Listener m_Earlier;
};

std::string ToText(Vector2 point) {
    char text[48];
    std::snprintf(text, sizeof(text), "%.0f,%.0f", point.x, point.y);
    return text;
}

// Splits at blanks; a word that begins with a quote runs to the next quote, or to the end of the
// line without one. A # begins a comment at the start or after a space, so "a#b" stays a word. The
// line: tap "Play Game" # go, becomes "tap" and "Play Game". The carriage return counts as a
// blank, for files with Windows line ends.
std::vector<std::string> SplitWords(const std::string& line) {
    std::vector<std::string> words;
    for (size_t i = 0; i < line.size();) {
        if (line[i] == ' ' || line[i] == '\t' || line[i] == '\r') {
            ++i;
        } else if (line[i] == '#' && (i == 0 || line[i - 1] == ' ')) {
            break;
        } else {
            const bool isQuoted = line[i] == '"';
            const size_t begin = isQuoted ? i + 1 : i;
            const size_t end = std::min(line.find_first_of(isQuoted ? "\"" : " \t\r", begin), line.size());
            words.push_back(line.substr(begin, end - begin));
            i = end + (isQuoted ? 1 : 0);
        }
    }
    return words;
}

// Removes the step's name from the words. It is one word or two; the longer one wins.
const detail::RehearsalCommand* TakeCommand(std::vector<std::string>& words) {
    if (words.empty()) return nullptr;
    // For "expect log done" the pair is "expect log"; a command of that name is taken wherever it
    // stands in the list, and "done" remains. Names of three words could not be found.
    const std::string pair = words.size() > 1 ? words[0] + " " + words[1] : words[0];
    const detail::RehearsalCommand* found = nullptr;
    for (const detail::RehearsalCommand* command : detail::RehearsalCommand::All())
        if (command->Name == pair || (!found && command->Name == words[0])) found = command;
    if (found) words.erase(words.begin(), words.begin() + (found->Name == words[0] ? 1 : 2));
    return found;
}

// --- Finding objects and their place on the screen

SceneObject* FindBelow(std::span<SceneObject* const> objects, std::string_view name, std::string_view path) {
    // Searches depth first; what stands below an inactive object is passed over with it. When the
    // name fits but the path leads nowhere active, the search goes on, so another object of the
    // same name can still match.
    for (SceneObject* object : objects) {
        if (!object->IsActive()) continue;
        if (object->Name() == name) {
            if (path.empty()) return object;
            SceneObject* found = object->Child(path);
            if (found && found->IsActive()) return found;
        }
        if (SceneObject* found = FindBelow(object->Children(), name, path)) return found;
    }
    return nullptr;
}

// Prefers the middle of a collider, then that of a renderer, on the object or below it. Where
// there are no bounds, the object's own position must do.
Vector3 TouchPoint(const SceneObject& object) {
    if (const Collider* collider = object.FindInChildren<Collider>()) return collider->WorldBounds().Center();
    const Renderer* renderer = object.FindInChildren<Renderer>();
    const Bounds bounds = renderer ? renderer->WorldBounds() : Bounds();
    return bounds.IsEmpty() ? object.Position() : bounds.Center();
}

} // namespace

// --- The interface for the functions of steps

const std::string& RehearsalStep::Word(size_t index) const {
    // Index 0 is the first word after the step's name. Fail throws, so the line below runs with a
    // valid index.
    if (index >= m_Words.size()) Fail("it needs " + std::to_string(index + 1) + " words");
    return m_Words[index];
}

// Joins with single spaces, so names with spaces work without quotes where a step takes the whole
// rest.
std::string RehearsalStep::Rest(size_t from) const {
    std::string rest;
    for (size_t i = from; i < m_Words.size(); ++i) rest += (i == from ? "" : " ") + m_Words[i];
    return rest;
}

double RehearsalStep::Number(size_t index) const {
    double number = 0;
    if (!ReadNumber(Word(index), number)) Fail("\"" + Word(index) + "\" is no number");
    return number;
}
double RehearsalStep::Number(size_t index, double defaultValue) const {
    // The default replaces a missing word; one that is there but is no number still fails.
    return index < m_Words.size() ? Number(index) : defaultValue;
}

bool RehearsalStep::IsOn(size_t index) const {
    if (Word(index) != "on" && Word(index) != "off") Fail("it is \"on\" or \"off\"");
    return Word(index) == "on";
}

// For steps that don't come from a line of the file; for those, Play sets the beginning.
RehearsalStep RehearsalStep::New(std::vector<std::string> words) {
    RehearsalStep step;
    step.m_Words = std::move(words);
    step.m_Begin = Clock::UnscaledNow();
    return step;
}

// Counts unscaled time, so a game that slows or stops its scaled clock doesn't hold up a step.
double RehearsalStep::Seconds() const { return Clock::UnscaledNow() - m_Begin; }
void RehearsalStep::Fail(const std::string& reason) const { throw StepFailure(reason); }
// Returns while there is time left; the caller then answers "not yet" and is called again after a
// frame.
void RehearsalStep::FailAfter(double seconds, const std::string& reason) const {
    if (Seconds() >= seconds) Fail(reason);
}

SceneObject* RehearsalStep::FindObject(std::string_view name) {
    // Cuts at the first slash: for "Menu/List/Play" an object "Menu" is searched at any depth, and
    // "List/Play" is its path from there.
    const size_t slash = std::min(name.find('/'), name.size());
    const std::string_view path = slash < name.size() ? name.substr(slash + 1) : std::string_view();
    for (Scene* scene : Scenes::All())
        if (SceneObject* found = FindBelow(scene->Roots(), name.substr(0, slash), path)) return found;
    return nullptr;
}

std::optional<Vector2> RehearsalStep::FindPosition(const std::string& word) const {
    const size_t comma = word.find(',');
    double x = 0, y = 0;
    // "400,300" is a point in pixels. A word with a comma that isn't two numbers is taken as an
    // object's name.
    if (comma != word.npos && ReadNumber(word.substr(0, comma), x) && ReadNumber(word.substr(comma + 1), y))
        return Vector2(float(x), float(y));

    const SceneObject* object = FindObject(word);
    // From here each obstacle gives an empty result until the step is five seconds old and then
    // fails it. So a step may name an object that has yet to appear, be shown by a camera or slide
    // into the screen.
    if (!object) {
        FailAfter(TIMEOUT, "there is no active object \"" + word + "\"");
        return {};
    }
    const Camera* camera = Camera::ForLayer(object->Layer());
    if (!camera) {
        FailAfter(TIMEOUT, "no camera shows \"" + word + "\"");
        return {};
    }
    const Vector2 point(camera->WorldToScreen(TouchPoint(*object)));
    if (Rect{0, 0, float(Screen::Width()), float(Screen::Height())}.Contains(point)) return point;
    FailAfter(TIMEOUT, "\"" + word + "\" is outside the screen, at " + ToText(point));
    return {};
}

// --- The engine's own steps

namespace {

// Progress of one step between its calls. Begin counts from the start of the step, like Seconds().
struct TouchState {
    bool IsDown = false, IsUp = false;
    Vector2 From{0}, To{0};
    double Begin = 0;
};
constexpr uint64_t SCRIPTED_FINGER = 1000; // the `source` of its touches (Input::Touch)

// A whole touch: down, `seconds` of holding or moving, up. Returns true a frame later, when the game has seen the release.
bool Press(RehearsalStep& step, const std::string& from, const std::string& to, double seconds) {
    TouchState& touch = step.State<TouchState>();
    // The release was sent in the call before, and a frame has run since.
    if (touch.IsUp) return true;
    if (!touch.IsDown) {
        // Both ends must be known before the finger goes down; otherwise it would be held while
        // the target is still awaited.
        const std::optional<Vector2> begin = step.FindPosition(from),
                                     end = to.empty() ? begin : step.FindPosition(to);
        if (!begin || !end) return false;
        // Begin is taken now, not at the start of the step, as finding the places may have used up
        // seconds already.
        touch = {true, false, *begin, *end, step.Seconds()};
        Input::Touch(SCRIPTED_FINGER, Input::eTouch::DOWN, *begin);
        return false;
    }
    const double passed = step.Seconds() - touch.Begin;
    // Frames rarely end on the exact time: after 1.02 of 1 second the part is held at 1, so the
    // finger stops at its target.
    const Vector2 position = touch.From + (touch.To - touch.From) * float(std::min(1.0, passed / seconds));
    touch.IsUp = passed >= seconds;
    // Comes before the release, so a drag has reached its end when the finger goes up. Without a
    // target there is no movement to send.
    if (!to.empty()) Input::Touch(SCRIPTED_FINGER, Input::eTouch::MOVE, position);
    if (touch.IsUp) Input::Touch(SCRIPTED_FINGER, Input::eTouch::UP, position);
    return false;
}

bool Tap(RehearsalStep& step) { return Press(step, step.Rest(), "", TAP_LENGTH); }
bool Hold(RehearsalStep& step) { return Press(step, step.Word(0), "", step.Number(1)); }
bool Drag(RehearsalStep& step) { return Press(step, step.Word(0), step.Word(1), step.Number(2, 1)); }

// The positions of the fingers that stay down during the next steps, by number. They tremble by a pixel, as real ones do.
RuntimeScoped<std::map<int, Vector2>> s_HeldFingers;

void TouchHeld(int number, Input::eTouch touch, Vector2 position) {
    constexpr uint64_t FIRST = SCRIPTED_FINGER + 100; // other steps use the sources below
    // Keeps the place without the tremble, which is added just for sending; otherwise it would add
    // up from frame to frame.
    s_HeldFingers[number] = position;
    Input::Touch(FIRST + uint64_t(number), touch, position + Vector2(float(Clock::Frame() % 2), 0));
}

bool PutDown(RehearsalStep& step) {
    const std::optional<Vector2> position = step.FindPosition(step.Word(1));
    if (!position) return false;
    const int number = int(step.Number(0));
    TouchHeld(number, Input::eTouch::DOWN, *position);
    // Repeats the place in every frame, so the finger stays down while other steps play. The task
    // is named after the word as written: "up" must write the number in the same way to stop it.
    step.StartBackgroundTask("finger " + step.Word(0),
                             [=](bool) { TouchHeld(number, Input::eTouch::MOVE, s_HeldFingers[number]); });
    return true;
}

bool Move(RehearsalStep& step) {
    TouchState& touch = step.State<TouchState>();
    const int number = int(step.Number(0));
    if (!touch.IsDown) {
        const std::optional<Vector2> end = step.FindPosition(step.Word(1));
        if (!end) return false;
        // Begins where the finger was last put. TouchHeld stores each new place, so the finger's
        // background task follows the movement and holds its end.
        touch = {true, false, s_HeldFingers[number], *end, step.Seconds()};
    }
    const double part = std::min(1.0, (step.Seconds() - touch.Begin) / step.Number(2, 1));
    TouchHeld(number, Input::eTouch::MOVE, touch.From + (touch.To - touch.From) * float(part));
    return part >= 1;
}

bool LiftUp(RehearsalStep& step) {
    const int number = int(step.Number(0));
    // Must come before the release, or the task would go on moving a finger that is up.
    step.StopBackgroundTask("finger " + step.Word(0));
    TouchHeld(number, Input::eTouch::UP, s_HeldFingers[number]);
    return true;
}

// A monkey test: fingers tap, hold and drag at random.
bool Fingers(RehearsalStep& step) {
    // Lives in the step's state, so the generator is seeded once and the same seed gives the same
    // sequence of numbers.
    struct MonkeyTest {
        std::mt19937_64 Generator{s_StepSeed};
        struct RandomFinger {
            Vector2 Position{0}, Speed{0};
            double Until = 0;
            bool IsDown = false;
        };
        std::vector<RandomFinger> Fingers;
        // Uses the upper 24 bits, as many as a float holds exactly, for a number from 0 up to max.
        float Float(float max) { return float(Generator() >> 40) * max / float(1 << 24); }
        Vector2 Position(Vector2 screen) {
            const Vector2 anywhere(Float(screen.x - 1), Float(screen.y - 1));
            // Half of the touches aim at the middle of some collider, as blind ones would often
            // hit nothing. That middle may lie outside the screen, hence the clamp.
            const auto colliders = Float(1) < 0.5f ? Scenes::FindAll<Collider>() : std::vector<Collider*>();
            if (colliders.empty()) return anywhere;
            const Collider* collider = colliders[Generator() % colliders.size()];
            const Camera* camera = Camera::ForLayer(collider->Owner().Layer());
            const Vector2 position =
                camera ? Vector2(camera->WorldToScreen(collider->WorldBounds().Center())) : anywhere;
            return glm::clamp(position, Vector2(0), screen - Vector2(1));
        }
    };
    MonkeyTest& test = step.State<MonkeyTest>();
    test.Fingers.resize(size_t(std::clamp(step.Number(0), 1.0, double(Input::MAX_FINGERS))));
    // When time is up every finger counts as due: those that are down are lifted in this last call
    // and none is put down, so no touch outlives the step.
    const bool isOver = step.Seconds() >= step.Number(1);
    const Vector2 screen(Screen::Width(), Screen::Height());
    for (size_t i = 0; i < test.Fingers.size(); ++i) {
        auto& finger = test.Fingers[i];
        const uint64_t source = SCRIPTED_FINGER + 1 + i;
        const bool isDue = step.Seconds() >= finger.Until || isOver;
        if (finger.IsDown) {
            finger.Position = glm::clamp(finger.Position + finger.Speed * Clock::UnscaledDelta(), Vector2(0),
                                         screen - Vector2(1));
            Input::Touch(source, isDue ? Input::eTouch::UP : Input::eTouch::MOVE, finger.Position);
        } else if (isDue && !isOver) {
            finger.Position = test.Position(screen);
            const float kind = test.Float(3);
            // Three kinds, equally likely: standing still, a speed of up to 1000 pixels a second
            // along each axis, or the way to another place in one second. Since a finger is down
            // for less than a second, it mostly lets go on the way.
            finger.Speed = kind < 1   ? Vector2(0)
                           : kind < 2 ? Vector2(test.Float(2000) - 1000, test.Float(2000) - 1000)
                                      : test.Position(screen) - finger.Position; // there in a second
            Input::Touch(source, Input::eTouch::DOWN, finger.Position);
        }
        if (!isDue) continue;
        // Changes sides each time it is due: down for up to a second, then up for at most 0.2.
        finger.IsDown = !finger.IsDown && !isOver;
        finger.Until = step.Seconds() + test.Float(finger.IsDown ? 1 : 0.2f);
    }
    // Hands the sequence on, so a second "fingers" step plays differently but still follows from
    // the first seed.
    if (isOver) s_StepSeed = test.Generator();
    return isOver;
}

// The small allowance covers rounding in summed frame times, which would otherwise cost an extra
// frame.
bool WaitFor(RehearsalStep& step) { return step.Seconds() >= step.Number(0) - 1e-6; }

bool Seed(RehearsalStep& step) {
    // Sets both sequences, the steps' own and the game's, so that a run can be repeated.
    s_StepSeed = uint64_t(step.Number(0));
    Random::Seed(s_StepSeed);
    return true;
}

bool TakePicture(RehearsalStep& step) {
    // Without a position the whole picture is saved; Vector2(0) merely marks that there is nothing
    // to wait for.
    const auto position = step.Words() > 1 ? step.FindPosition(step.Word(1)) : Vector2(0);
    if (!position) return false;
    Picture picture = Drawing::Capture();
    if (picture.IsEmpty()) step.Fail("there is no graphics context");
    if (step.Words() > 1) {
        // The position is the middle of the square: 400,300 with side 100 begins at 350,250 and
        // ends at 449,349.
        const int side = int(step.Number(2)), left = int(position->x) - side / 2,
                  bottom = int(position->y) - side / 2;
        Picture part(side, side);
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) part.Edit(x, y) = picture.At(left + x, bottom + y);
        picture = std::move(part);
    }
    picture.Save(RehearsalStep::OutputFile(step.Word(0)));
    return true;
}

bool Film(RehearsalStep& step) {
    if (step.Word(0) == "stop") {
        RehearsalStep::StopBackgroundTask("film");
        return true;
    }
    // The lambda owns its folder, clock and count, because the step is over long before the last
    // picture.
    const auto take = [folder = step.Word(0), pause = step.Number(1), next = Clock::UnscaledNow(),
                       count = 0](bool isLast) mutable {
        if (isLast || Clock::UnscaledNow() < next - 1e-6) return;
        // Adds to the planned time, not to the present one, so late frames don't stretch the
        // distance between pictures; after a long frame the next ones catch up.
        next += pause;
        char name[24];
        std::snprintf(name, sizeof(name), "/%04d.png", ++count);
        Drawing::Capture().Save(RehearsalStep::OutputFile(folder + name));
    };
    if (step.Number(1) <= 0) step.Fail("the time between two pictures must be above 0");
    // Tries a capture now, so that a missing context fails this step and not a later one.
    if (Drawing::Capture().IsEmpty()) step.Fail("there is no graphics context");
    RehearsalStep::StartBackgroundTask("film", take);
    return true;
}

bool PressKey(const RehearsalStep& step, eKey key) {
    // No time has passed in the first call, which sends the key. The next call comes after a
    // frame, when the game has seen it.
    if (step.Seconds() > 0) return true;
    Input::Key(key, true);
    Input::Key(key, false);
    return false;
}
bool Back(RehearsalStep& step) { return PressKey(step, eKey::ESCAPE); }
bool Key(RehearsalStep& step) {
    const std::optional<eKey> key = ParseEnum<eKey>(step.Word(0));
    if (!key) step.Fail("there is no such key");
    return PressKey(step, *key);
}

bool Restart(RehearsalStep&) {
    s_WantsRestart = true;
    return true;
}

bool LoadScene(RehearsalStep& step) {
    // Unloads first, so that a scene that is already there begins anew.
    Scenes::Unload(step.Word(0));
    Scenes::Load(step.Word(0));
    return true;
}

bool ExpectLog(RehearsalStep& step) {
    // Also finds what was logged before this step began, if it came after the last line found.
    if (s_Transcript->Find(step.Rest())) return true;
    step.FailAfter(TIMEOUT, "that text wasn't logged");
    return false;
}

bool ExpectSelected(RehearsalStep& step) {
    const EventSystem* events = EventSystem::Current();
    const Control* selected = events ? events->Selected() : nullptr;
    if (selected && selected->Name() == step.Rest()) return true;
    step.FailAfter(TIMEOUT, (selected ? selected->Name() : "nothing") + " is selected");
    return false;
}

// An assignment on purpose: it sets the flag and returns true, so the step is done at once. It
// holds for the rest of the run.
bool AllowExceptions(RehearsalStep&) { return s_Transcript->AreExceptionsAllowed = true; }

} // namespace

// These names are what TakeCommand compares with the beginning of a line.
REHEARSAL_STEP("tap", Tap)
REHEARSAL_STEP("hold", Hold)
REHEARSAL_STEP("drag", Drag)
REHEARSAL_STEP("down", PutDown)
REHEARSAL_STEP("move", Move)
REHEARSAL_STEP("up", LiftUp)
REHEARSAL_STEP("fingers", Fingers)
REHEARSAL_STEP("wait", WaitFor)
REHEARSAL_STEP("seed", Seed)
REHEARSAL_STEP("picture", TakePicture)
REHEARSAL_STEP("film", Film)
REHEARSAL_STEP("back", Back)
REHEARSAL_STEP("key", Key)
REHEARSAL_STEP("restart", Restart)
REHEARSAL_STEP("scene", LoadScene)
REHEARSAL_STEP("expect log", ExpectLog)
REHEARSAL_STEP("expect selected", ExpectSelected)
REHEARSAL_STEP("exceptions allowed", AllowExceptions)

// --- Background tasks of steps

static std::map<std::string, RehearsalStep::BackgroundTask> s_Tasks;

void RehearsalStep::StartBackgroundTask(const std::string& name, BackgroundTask task) {
    // A task of the same name gets its last call before the new one takes its place.
    StopBackgroundTask(name);
    s_Tasks.emplace(name, std::move(task));
}

void RehearsalStep::StopBackgroundTask(const std::string& name) {
    // Taken out of the map before its last call, so that the call finds the name free.
    if (const auto task = s_Tasks.extract(name)) task.mapped()(true);
}

namespace {

// Plays a step at random moments, and "on" soon after each "off".
struct RandomStep {
    const detail::RehearsalCommand* Command;
    std::vector<std::string> Words;
    double Pause;
    // Each such task takes the next seed, so two of them don't act in step.
    std::mt19937_64 Generator{s_StepSeed++};
    // Uses Generator and Pause, which must stay declared above it, as members are initialised in
    // that order. The wait lies between 0 and twice Pause, so Pause is the average.
    double Next = Clock::UnscaledNow() + Random() * 2 * Pause;
    bool IsSwitch = !Words.empty() && Words.back() == "off", IsOff = false;
    std::optional<RehearsalStep> Step{}; // while it is played

    // 53 bits are what a double holds exactly; the result is from 0 to just below 1.
    double Random() { return double(Generator() >> 11) / double(uint64_t(1) << 53); }
    void operator()(bool isLast) {
        // Stopping matters only to a switch that is off: it gets a final call to turn it on again.
        // Others end at once.
        if (isLast && !IsOff) return;
        const double now = Clock::UnscaledNow();
        if (!Step && (isLast || now >= Next)) {
            if (IsSwitch) Words.back() = IsOff ? "on" : "off";
            Step = RehearsalStep::New(Words);
            std::string text(Command->Name);
            for (const std::string& word : Words) text += " " + word;
            std::printf("%8.2f  > %s\n", Clock::Now(), text.c_str());
        }
        // Like a line of the script, the step is called once a frame until it is done; the next
        // time is drawn after that.
        if (!Step || !Command->Function(*Step)) return;
        Step.reset();
        IsOff = IsSwitch && !IsOff;
        // The fourth power favours short times: 0.5 gives 0.6 seconds, 0.9 gives 6.6, and 10 is
        // the limit.
        Next = now + (IsOff ? 10 * std::pow(Random(), 4) : 2 * Pause * Random()); // mostly off for a moment
    }
};

bool Sometimes(RehearsalStep& step) {
    static const std::string NAME = "sometimes ";
    if (step.Word(0) == "stop") {
        // The map is sorted, so all names with this prefix stand together. Each stop removes an
        // entry and with it the iterator, hence the new search.
        for (auto task = s_Tasks.lower_bound(NAME); task != s_Tasks.end() && task->first.starts_with(NAME);
             task = s_Tasks.lower_bound(NAME))
            RehearsalStep::StopBackgroundTask(task->first);
        return true;
    }
    std::vector<std::string> words = SplitWords(step.Rest(1));
    const detail::RehearsalCommand* command = TakeCommand(words);
    if (!command) step.Fail("there is no such step");
    // Named after the whole step: the same words again replace the running task, while different
    // ones run side by side.
    RehearsalStep::StartBackgroundTask(NAME + step.Rest(1), RandomStep{command, words, step.Number(0)});
    return true;
}
REHEARSAL_STEP("sometimes", Sometimes)

} // namespace

std::string RehearsalStep::OutputFile(const std::string& name) {
    const std::filesystem::path file = std::filesystem::path(s_PicturesFolder) / name;
    // The name may contain folders, as those of a film do.
    std::filesystem::create_directories(file.parent_path());
    return file.string();
}

// --- Playing a file

Rehearsal::Rehearsal(Options options)
    : m_Options(std::move(options)) {
    s_PicturesFolder = m_Options.Pictures;
    s_WantsRestart = false;
    Read();
}

std::string Rehearsal::ErrorMessage(const Line& line, const std::string& what) const {
    return m_Options.File + ":" + std::to_string(line.Number) + ": " + line.Text + ": " + what;
}

// Parses the whole script before the first step runs: a typo near its end shows at once.
void Rehearsal::Read() {
    const std::optional<std::string> text = Resources::ReadFile(m_Options.File);
    if (!text) throw ContentError(m_Options.File + ": can't be read");
    int number = 0;
    for (size_t begin = 0; begin < text->size();) {
        const size_t end = std::min(text->find('\n', begin), text->size());
        // Every line counts, also empty ones and those before FromLine, so that messages give the
        // number in the file.
        Line line{++number, text->substr(begin, end - begin), nullptr, {}};
        begin = end + 1;
        std::vector<std::string>& words = line.Step.m_Words = SplitWords(line.Text);
        if (words.empty() || number < m_Options.FromLine) continue;
        // A "scene" line before all steps isn't played but kept as the first scene. Once a step
        // has been read, "scene" is a step like the others.
        if (m_Lines.empty() && words.size() == 2 && words[0] == "scene") {
            m_FirstScene = words[1];
            continue;
        }
        line.Command = TakeCommand(words);
        if (!line.Command) throw ContentError(ErrorMessage(line, "there is no such step"));
        m_Lines.push_back(std::move(line));
    }
}

bool Rehearsal::Play(Line& line, const std::function<void()>& runFrame) {
    std::printf("%8.2f  > %s\n", Clock::Now(), line.Text.c_str());
    // The step was made when the file was read; its time must begin now, or its limits would
    // already have run out.
    line.Step.m_Begin = Clock::UnscaledNow();
    std::string failure;
    try {
        // The function runs before the first frame, so a step that is done at once takes no frame.
        // An exception logged during a frame fails the line, even if the function then reports
        // that it is done.
        while (!line.Command->Function(line.Step) && failure.empty()) {
            if (Runtime::WantsToQuit()) throw StepFailure("the game ended before it was done");
            runFrame();
            failure = s_Transcript->TakeException();
        }
    } catch (const std::exception& error) {
        failure = error.what();
    }
    if (failure.empty()) return true;
    // Puts the transcript out before the message, so that they appear in order where both streams
    // share a console.
    std::fflush(stdout);
    std::fprintf(stderr, "%s\n", ErrorMessage(line, failure).c_str());
    return false;
}

Rehearsal::eEnd Rehearsal::Run(const std::function<void()>& runFrame) {
    const Transcript transcript;
    // Declared after the transcript and therefore destroyed before it: the tasks' last calls can
    // still log and be heard, however Run is left.
    const struct StopTasks {
        ~StopTasks() {
            while (!s_Tasks.empty()) RehearsalStep::StopBackgroundTask(s_Tasks.begin()->first);
        }
    } stopTasks;
    const auto runFrameWithTasks = [&] {
        runFrame();
        for (const auto& [name, task] : s_Tasks) task(false);
    };
    // Gives the game one frame before the first step looks for anything.
    runFrameWithTasks();
    while (m_Next < m_Lines.size() && !s_WantsRestart)
        if (!Play(m_Lines[m_Next++], runFrameWithTasks)) return eEnd::FAILED;
    return s_WantsRestart ? eEnd::RESTART : eEnd::PASSED;
}

int Rehearsal::NextLine() const { return m_Next == 0 ? m_Options.FromLine : m_Lines[m_Next - 1].Number + 1; }

} // namespace engine
