#include "engine/graphics/arrivals.h"

#include "engine/graphics/window.h"
#include "engine/objects/runtime.h"

#include <chrono>

namespace engine {

namespace {

using Moment = std::chrono::steady_clock::time_point;
constexpr std::chrono::milliseconds TIME_A_FRAME{4};

struct State {
    bool HasBegun = false;
    bool IsComplete = false;
    int Steps = 0;         // frames since it began
    int Lacking = 0;       // in the frame that is being drawn
    Moment FirstSent = {}; // in that frame
};
RuntimeScoped<State> s_State;
int s_Waiting = 0;

void EndFrame() {
    s_State.IsComplete = s_State.Lacking == 0;
    // The screen is covered, so these frames don't wait for the display, unless it takes many of them.
    constexpr int FEW = 20;
    if (s_State.HasBegun && ++s_State.Steps < FEW) Window::Hurry();
    s_State.Lacking = 0;
    s_State.FirstSent = {};
}
FRAME_HOOK(END, EndFrame)

} // namespace

void Arrivals::Begin() {
    s_State = State();
    s_State.HasBegun = Window::IsVisible();
}

bool Arrivals::AreComplete() { return !s_State.HasBegun || s_State.IsComplete; }
void Arrivals::End() { s_State.HasBegun = false; }

Arrivals::Waiting::Waiting() { ++s_Waiting; }
Arrivals::Waiting::~Waiting() { --s_Waiting; }

bool Arrivals::MayLack(bool isGuest) {
    return (s_State.HasBegun || (isGuest && Window::IsVisible())) && s_Waiting == 0;
}
void Arrivals::Lack() { ++s_State.Lacking; }

bool Arrivals::HasTime() {
    const Moment now = std::chrono::steady_clock::now();
    if (s_State.FirstSent == Moment()) s_State.FirstSent = now; // every frame uploads something
    return now - s_State.FirstSent < TIME_A_FRAME;
}

} // namespace engine
