#include "engine/graphics/pending_textures.h"

#include "engine/graphics/window.h"
#include "engine/objects/runtime.h"

#include <chrono>

namespace engine {

namespace {

using Moment = std::chrono::steady_clock::time_point;
constexpr std::chrono::milliseconds UPLOAD_BUDGET{4}; // a frame

struct State {
    bool HasBegun = false;
    bool IsComplete = false;
    int Frames = 0;          // since it began
    int Missing = 0;         // in the frame that is being drawn
    Moment FirstUpload = {}; // in that frame
};
RuntimeScoped<State> s_State;
int s_WaitScopes = 0;

void EndFrame() {
    s_State.IsComplete = s_State.Missing == 0;
    // The screen is covered, so these frames don't wait for the display, unless it takes many of them.
    constexpr int FEW = 20;
    if (s_State.HasBegun && ++s_State.Frames < FEW) Window::SkipVsync();
    s_State.Missing = 0;
    s_State.FirstUpload = {};
}
FRAME_HOOK(END, EndFrame)

} // namespace

void PendingTextures::Begin() {
    s_State = State();
    s_State.HasBegun = Window::IsVisible();
}

bool PendingTextures::AreComplete() { return !s_State.HasBegun || s_State.IsComplete; }
void PendingTextures::End() { s_State.HasBegun = false; }

PendingTextures::WaitScope::WaitScope() { ++s_WaitScopes; }
PendingTextures::WaitScope::~WaitScope() { --s_WaitScopes; }

bool PendingTextures::MayBeMissing(bool isExternal) {
    return (s_State.HasBegun || (isExternal && Window::IsVisible())) && s_WaitScopes == 0;
}
void PendingTextures::ReportMissing() { ++s_State.Missing; }

bool PendingTextures::HasTime() {
    const Moment now = std::chrono::steady_clock::now();
    if (s_State.FirstUpload == Moment()) s_State.FirstUpload = now; // every frame uploads something
    return now - s_State.FirstUpload < UPLOAD_BUDGET;
}

} // namespace engine
